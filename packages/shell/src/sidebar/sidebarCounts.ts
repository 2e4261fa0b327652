/*
 * Counts what the sidebar's tiles show and remembers the result for each pair of active provider
 * and user state revision. A call looks up the provider, then takes a finished count, joins a
 * running one or starts its own. A reload of the playlists empties both maps, and a count that was
 * running at that moment still answers its callers but isn't stored.
 */
import {
  appLibraryDatabase,
  appUserStateStore,
  type LibraryDatabase,
  type UserStateStore,
} from '@qelvo/library';
import { onAppEvent } from '../events';
import type { SidebarCounts } from './primaryRoutes';

interface SidebarCountsOptions {
  readonly library: {
    readonly providers: Pick<LibraryDatabase['providers'], 'getActive'>;
    readonly playlists: Pick<LibraryDatabase['playlists'], 'countFavorites' | 'countByProviderAndType'>;
  };
  readonly userState: Pick<UserStateStore, 'listHistory' | 'listFavorites'>;
}

/**
 * Each new revision makes a new key, so without a limit the cache would grow for as long as the
 * app runs.
 */
const maxEntries = 32;

/**
 * Returns a function that gives the numbers for the sidebar's tiles. They are counted again only after the
 * provider, the playlists, the history or the favourites have changed.
 */
export function createSidebarCountsLoader({ library, userState }: SidebarCountsOptions) {
  const cache = new Map<string, SidebarCounts>();
  const running = new Map<string, Promise<SidebarCounts>>();
  let listens = false;

  function forgetOnReload() {
    if (listens) return;
    listens = true;
    onAppEvent('qelvo:reload-playlists', () => {
      cache.clear();
      // This doesn't cancel the counts. It only makes `isCurrent` false for them, and the next
      // call starts afresh.
      running.clear();
    });
  }

  async function count(providerId?: string): Promise<SidebarCounts> {
    // Both functions are called without their object, so an implementation must not depend on
    // `this`.
    const { countByProviderAndType, countFavorites } = library.playlists;
    const [history, references, playlists, live, movies, series] = await Promise.all([
      userState.listHistory(),
      userState.listFavorites(),
      countFavorites(),
      providerId ? countByProviderAndType(providerId, 'live') : 0,
      providerId ? countByProviderAndType(providerId, 'movie') : 0,
      providerId ? countByProviderAndType(providerId, 'serie') : 0,
    ]);
    // The two sources of favourites aren't added up. With 5 from the playlists and 3 references
    // the result is 5; the 3 counts only if the playlists give 0.
    return { history: history.length, favorites: playlists || references.length, live, movies, series };
  }

  return async (userStateRevision?: number): Promise<SidebarCounts> => {
    forgetOnReload();
    const provider = await library.providers.getActive();
    // Provider "7" at revision 3 gives "7|3", and no provider gives "undefined|3". A caller that
    // passes no revision keeps getting the same numbers until the playlists are reloaded or the
    // provider changes.
    const key = `${provider?.id}|${userStateRevision}`;
    const known = cache.get(key) ?? running.get(key);
    if (known) return known;

    // Nothing is awaited between the lookup above and `running.set`, so two calls with the same
    // key can't both start a count.
    const counting = count(provider?.id);
    running.set(key, counting);
    // If playlists were reloaded in the meantime, `counting` is no longer in `running`, and its numbers
    // aren't kept.
    const isCurrent = () => running.get(key) === counting;
    try {
      const counts = await counting;
      if (isCurrent()) cache.set(key, counts);
      // A Map lists its keys in the order they were added, so the entry stored longest ago goes
      // first, however often it was read.
      for (const oldest of cache.keys()) {
        if (cache.size <= maxEntries) break;
        cache.delete(oldest);
      }
      return counts;
    } finally {
      // Runs after a failure too, so the next call tries again. The check spares a newer count
      // that has taken over the key since a reload.
      if (isCurrent()) running.delete(key);
    }
  };
}

const loadAppSidebarCounts = createSidebarCountsLoader({
  library: appLibraryDatabase,
  userState: appUserStateStore,
});

export const loadHomeDashboardCounts = (options: { readonly userStateRevision?: number } = {}) =>
  loadAppSidebarCounts(options.userStateRevision);
