import { appCatalogMaterializationService as catalog } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import {
  type Asset,
  type ContentType,
  contentTypes,
  isSeriesRecord,
  appLibraryDatabase as library,
  listLockMarks,
  type Provider,
  resolveProviderIdFromSeriesIdentifier,
  type Series,
} from '@qelvo/library';

// A stray is a copy or a title of the history whose category the library doesn't know: it came out of a backup, its
// group was renamed, or its provider added anew. In the place of a category it has traces, which are looked for in the
// locked ones.

const buildTracePrefix = (type: ContentType) => `trace:${type}:`;

const buildTraces = (item: Asset | Series) =>
  isSeriesRecord(item)
    ? [item.name, item.sourceSeriesId || item.id].map((trait) => buildTracePrefix('serie') + trait)
    : [item.name, ...listLockMarks(item)].map((trait) => buildTracePrefix(item.type) + trait);

/** Only a stray has any. An episode goes by its series. */
export async function listTraces(item: Asset | Series): Promise<string[]> {
  if (!isSeriesRecord(item) && item.seriesId) return [];
  const categoryId = item.sourcePlaylistId ?? item.playlistId;
  const category = categoryId ? await library.playlists.getById(categoryId) : null;
  return category?.providerId ? [] : buildTraces(item);
}

async function hasTrace(provider: Provider, type: ContentType, traces: ReadonlySet<string>) {
  const playlists = await catalog.ensurePlaylists(provider, type);
  for (const playlist of playlists.filter(({ isProtected }) => isProtected)) {
    await catalog.ensurePlaylistItems(provider, playlist);
    const items = await catalog.getPlaylistItemsBatch(
      playlist,
      0,
      await catalog.getPlaylistItemsCount(playlist),
    );
    if (items.flatMap(buildTraces).some((trace) => traces.has(trace))) return true;
  }
  return false;
}

/** Whether one of the holders is a trace that leads into a locked category. When in doubt, the answer is yes. */
export async function isTracedToLock(
  holders: readonly string[],
  lockedIds: readonly string[],
): Promise<boolean> {
  try {
    for (const type of contentTypes) {
      const traces = new Set(holders.filter((id) => id.startsWith(buildTracePrefix(type))));
      if (traces.size === 0) continue;
      for (const providerId of new Set(lockedIds.map(resolveProviderIdFromSeriesIdentifier))) {
        const provider = providerId && (await library.providers.getById(providerId));
        if (provider && (await hasTrace(provider, type, traces))) return true;
      }
    }
    return false;
  } catch (error) {
    warn('[parental] locked categories not read', error);
    return true;
  }
}
