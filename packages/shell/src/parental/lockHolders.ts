import { warn } from '@qelvo/common';
import {
  type Asset,
  appStorageAdapter,
  isSeriesRecord,
  appLibraryDatabase as library,
  listLockMarks,
  type SavedReference,
  type Series,
} from '@qelvo/library';
import { listTraces } from './strays';

// The holders of an item are the records whose lock covers it: itself, its series, its playlist and, for a copy,
// those of its source. Its marks and its traces stand for the holders whose ids it doesn't know.

type Id = string | null | undefined;

const buildStorageKey = (id: string) => `qelvo:lock-holders:v1:${id}`;
const separator = '\n';

/** A past programme has its channel's id in front of its own, and its channel's lock. */
const resolveAssetId = ({ id }: SavedReference) => id.split('::catchup::')[0] ?? id;

export async function listHoldersById(id: Id, collection: 'assets' | 'series'): Promise<Id[]> {
  if (!id) return [];
  const item = await library[collection].getById(id);
  if (item) return listRecordHolders(item);
  const remembered = await appStorageAdapter.getItem(buildStorageKey(id));
  return [id, ...(remembered?.split(separator) ?? [])];
}

async function listRecordHolders(item: Asset | Series): Promise<Id[]> {
  const { id, playlistId, sourcePlaylistId } = item;
  const follow = (other: Id, collection: 'assets' | 'series') =>
    listHoldersById(other === id ? null : other, collection);
  const above = isSeriesRecord(item)
    ? await follow(item.sourceSeriesId, 'series')
    : [...(await follow(item.seriesId, 'series')), ...(await follow(item.playbackSourceAssetId, 'assets'))];
  return [id, playlistId, sourcePlaylistId, ...listLockMarks(item), ...(await listTraces(item)), ...above];
}

/** The item may be older than its stored record, or have been made of a history entry. */
export const listItemHolders = async (item: Asset | Series): Promise<Id[]> => [
  ...(await listRecordHolders(item)),
  ...(await listHoldersById(item.id, isSeriesRecord(item) ? 'series' : 'assets')),
];

export async function listReferenceHolders(reference: SavedReference): Promise<Id[]> {
  const { id, kind, playlistId, seriesId } = reference;
  if (kind === 'playlist') return [playlistId || id];
  if (kind === 'series') return listHoldersById(seriesId || id, 'series');
  return [
    playlistId,
    // What is played from a list that has just been fetched isn't stored yet.
    ...listLockMarks({ ...reference, name: reference.title, url: reference.playbackUrl }),
    ...(await listHoldersById(kind === 'episode' ? seriesId : null, 'series')),
    ...(await listHoldersById(resolveAssetId(reference), 'assets')),
  ];
}

/**
 * For what outlives its record and doesn't tell where that belonged: a download, a recording, the history entry of
 * a copy. Anyone may remove the record, by deleting it or by refreshing the catalogue.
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
