import { appCatalogMaterializationService as catalog, createAnswerCache } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import {
  type Asset,
  type ContentType,
  contentTypes,
  isSeriesRecord,
  appLibraryDatabase as library,
  listLockMarks,
  type Playlist,
  type Provider,
  resolveProviderIdFromSeriesIdentifier,
  type Series,
} from '@qelvo/library';

// A stray is a copy or a title of the history whose category the library doesn't know: it came out of a backup, its
// group was renamed, or its provider added anew. In the place of a category it has traces, which are looked for in the
// locked ones.

const categoryTracesLifetimeMs = 10 * 60 * 1000;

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

/** By playlist id. Without it, every change of channel among strays would read all locked categories. */
const categoryTraces = createAnswerCache<ReadonlySet<string>>(categoryTracesLifetimeMs);

async function readCategoryTraces(provider: Provider, category: Playlist) {
  await catalog.ensurePlaylistItems(provider, category);
  const count = await catalog.getPlaylistItemsCount(category);
  return new Set((await catalog.getPlaylistItemsBatch(category, 0, count)).flatMap(buildTraces));
}

async function hasTrace(provider: Provider, type: ContentType, traces: readonly string[]) {
  const categories = await catalog.ensurePlaylists(provider, type);
  for (const category of categories.filter(({ isProtected }) => isProtected)) {
    const known = await categoryTraces.get(category.id, () => readCategoryTraces(provider, category));
    if (traces.some((trace) => known.has(trace))) return true;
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
      const traces = holders.filter((id) => id.startsWith(buildTracePrefix(type)));
      if (traces.length === 0) continue;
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
