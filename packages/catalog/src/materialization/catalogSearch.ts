import {
  type CatalogItem,
  type ContentType,
  createItemStore,
  createLockTest,
  type Provider,
  resolveTitleId,
} from '@qelvo/library';
import { createAnswerCache } from '../foundations/answerCache';
import { runInSlices } from '../foundations/slices';
import { fetchAllItems } from './catalogItems';
import type { MaterializationContext } from './context';
import { createLockHeirs } from './lockHeirs';
import { orNoneIfLacking } from './providerPlaylists';
import { findTitle } from './titleRecords';

interface CatalogSearchRequest {
  readonly type: ContentType;
  readonly query: string;
  readonly limit: number;
  /** Aborts only this search: the provider's list continues to load for later searches. */
  readonly signal?: AbortSignal;
}

/** Returns `known`. If it lacks its `playlistId` or `providerId`, that id is taken from `other`. */
export function mergeMissingCatalogContext(known: CatalogItem, other: CatalogItem): CatalogItem {
  const playlistId = known.playlistId || other.playlistId;
  const providerId = known.providerId || other.providerId;
  const isSame = playlistId === known.playlistId && providerId === known.providerId;
  return isSame ? known : { ...known, playlistId, providerId };
}

function* filterCatalogItems(items: readonly CatalogItem[], { query, limit, signal }: CatalogSearchRequest) {
  const wanted = query.trim().toLocaleLowerCase();
  const hits = new Map<string, CatalogItem>();
  for (const item of items) {
    if (!wanted || hits.size >= limit || signal?.aborted) break;
    if (item.name.toLocaleLowerCase().includes(wanted)) {
      const title = resolveTitleId(item.id);
      if (!hits.has(title)) hits.set(title, item);
    }
    yield;
  }
  return [...hits.values()];
}

/** Searches the names of a provider's whole catalogue, even of items that the library doesn't hold yet. */
export const createCatalogSearch = (context: MaterializationContext) => {
  const { database, keepLocks, resolveBrowser } = context;
  const handOnLocks = createLockHeirs(context);
  const store = createItemStore(database);
  /** The lists that providers have sent, by the provider's id and the content type. */
  const providerSnapshotCache = new Map<
    string,
    ReturnType<typeof createAnswerCache<readonly CatalogItem[]>>
  >();

  /**
   * A hit whose playlist isn't in the library gets no `playlistId`. Even such a playlist can have a parental
   * lock. The hit itself is then marked as locked.
   */
  const fitToLibrary = async (hits: readonly CatalogItem[]): Promise<CatalogItem[]> => {
    const isLocked = createLockTest(await database.listLocks());
    const fit = async (hit: CatalogItem) =>
      hit.playlistId && (await database.playlists.getById(hit.playlistId))
        ? hit
        : { ...hit, playlistId: null, isProtected: hit.isProtected || isLocked(hit.playlistId) };
    return Promise.all((await keepLocks(hits)).map(fit));
  };

  /**
   * Returns the stored record of a hit. Its id isn't that of the hit if the server has changed the title's
   * categories since the record was stored.
   */
  const findStored = async ({ id, playlistId }: CatalogItem): Promise<CatalogItem | null> => {
    const stored = await findTitle(database, id, playlistId);
    return stored?.id === id || stored?.playlistId === playlistId ? stored : null;
  };

  return {
    /** Also stores the hits in the library, so that screens can open them by their ids. */
    async searchProviderCatalog(provider: Provider, request: CatalogSearchRequest): Promise<CatalogItem[]> {
      const { type, signal } = request;
      const snapshot = providerSnapshotCache.get(provider.id) ?? createAnswerCache();
      providerSnapshotCache.set(provider.id, snapshot);
      const items = await snapshot.get(type, () =>
        orNoneIfLacking(fetchAllItems(resolveBrowser(provider), provider, type), type, []),
      );
      const found = await runInSlices(filterCatalogItems(items, request));
      signal?.throwIfAborted();
      // The provider may have renamed a locked category since the last import. Its lock must move to the new
      // name before the hits are stored.
      if (found.length > 0)
        await handOnLocks(provider, type, () => resolveBrowser(provider).listPlaylists(provider, type));

      const known = await Promise.all(found.map(findStored));
      // A lock belongs to the stored record, so it is looked up with that record's id and playlist.
      const hits = await fitToLibrary(
        found.map((hit, index) => {
          const { id = hit.id, playlistId } = known[index] ?? hit;
          return { ...hit, id, playlistId: playlistId || hit.playlistId };
        }),
      );
      const records = hits.map((hit, index) => {
        const stored = known[index];
        return { stored, hit: stored ? mergeMissingCatalogContext(stored, hit) : hit };
      });
      // If the provider was deleted or refreshed during the search, its old items must not be stored again.
      if (providerSnapshotCache.get(provider.id) !== snapshot) return [];
      await store.write(records.filter(({ stored, hit }) => hit !== stored).map(({ hit }) => hit));
      return records.map(({ hit }) => hit);
    },

    /** Forgets the lists of one provider, or of all. The next search requests them again. */
    dropSearchSnapshots(providerId?: string) {
      if (providerId) providerSnapshotCache.delete(providerId);
      else providerSnapshotCache.clear();
    },
  };
};
