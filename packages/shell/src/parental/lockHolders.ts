import { catchupSeparator } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import {
  type Asset,
  appLibraryDatabase,
  appStorageAdapter,
  createItemStore,
  isSeriesRecord,
  listSourceIds,
  type SavedReference,
  type Series,
} from '@qelvo/library';

// The "holders" of an item are the records whose locks also lock the item: the item itself, its series and
// its playlist. If the item is a copy, they include the holders of the original.

export type Id = string | null | undefined;

const items = createItemStore(appLibraryDatabase);
const buildStorageKey = (id: string) => `qelvo:lock-holders:v1:${id}`;
const separator = '\n';

/** A past programme is locked together with its channel. Its id begins with the id of the channel. */
const resolveAssetId = ({ id }: SavedReference) => id.split(catchupSeparator)[0] ?? id;

/**
 * Returns the ids of the records whose locks also lock this item. `known` and `playlistId` are used if the
 * library has no record of the item.
 */
export async function listHoldersById(id: Id, playlistId?: Id, known?: Asset | Series): Promise<Id[]> {
  if (!id) return [];
  const stored = await items.get(id);
  if (stored) return listRecordHolders(stored);
  const remembered = await appStorageAdapter.getItem(buildStorageKey(id));
  const holders = [id, playlistId, ...(remembered?.split(separator) ?? [])];
  if (known) holders.push(...(await listRecordHolders(known)));
  return holders;
}

async function listRecordHolders(item: Asset | Series): Promise<Id[]> {
  const { id, playlistId } = item;
  if (!isSeriesRecord(item) && item.seriesId) return listHoldersById(item.seriesId);
  const [sourceId, sourcePlaylistId] = listSourceIds(item);
  if (!sourceId) return [id, playlistId, sourcePlaylistId];
  // If `item` is a copy, its original may have moved to another playlist since it was copied.
  const source = await items.get(sourceId);
  if (source) return [id, playlistId, sourcePlaylistId, sourceId, source.playlistId];
  // Copies from a backup don't know the playlist of the original, so a lock in any of its playlists counts.
  const originals = sourcePlaylistId ? [] : await items.readTitles([sourceId]);
  return [id, playlistId, sourcePlaylistId, sourceId, ...originals.map((original) => original.playlistId)];
}

export const listItemHolders = (item: Asset | Series): Promise<Id[]> => listHoldersById(item.id, null, item);

export async function listReferenceHolders(reference: SavedReference): Promise<Id[]> {
  const { id, kind, playlistId, seriesId } = reference;
  if (kind === 'playlist') return [playlistId || id];
  if (kind === 'series') return listHoldersById(seriesId || id, playlistId);
  return [
    playlistId,
    ...(await listHoldersById(kind === 'episode' ? seriesId : null, playlistId)),
    ...(await listHoldersById(resolveAssetId(reference), playlistId)),
  ];
}

/**
 * Stores the ids of the records whose locks count for this item. Its downloads, recordings and history
 * entries then stay locked, even when its record is deleted or the catalogue is refreshed.
 */
export async function rememberLockHolders(reference: SavedReference): Promise<void> {
  try {
    const text = [...new Set(await listReferenceHolders(reference))].filter(Boolean).join(separator);
    for (const id of [resolveAssetId(reference), reference.seriesId]) {
      if (id) await appStorageAdapter.setItem(buildStorageKey(id), text);
    }
  } catch (error) {
    warn('[parental] origin of an item not stored', error);
  }
}
