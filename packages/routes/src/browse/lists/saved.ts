import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord, type LibraryDatabase } from '@qelvo/library';
import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, SavedState, SavedUnit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { selectDetailItem, selectIsDetailPageOpen } from '../selectors';

/** The description of a series is the URL of its episodes or, in an M3U list, the name of its group. */
const readSource = (item: CatalogItem) => (isSeriesRecord(item) ? item.description : item.url);

/**
 * Favourite playlists hold copies of items. A copy is found by its name and its `xtreamId` or source, because
 * a copy from a backup doesn't have the original's id, and backups can't hold the long `xtreamId`s of M3U items.
 */
async function isInFavorites({ playlists, assets, series }: LibraryDatabase, item: CatalogItem) {
  const [type, collection] = isSeriesRecord(item)
    ? (['serie', series] as const)
    : ([item.type, assets] as const);
  const favorites = await playlists.listFavorites(type);
  const namesakes = await Promise.all(favorites.map(({ id }) => collection.listByName(id, item.name)));
  return namesakes
    .flat()
    .some((copy) => copy.xtreamId === item.xtreamId || readSource(copy) === readSource(item));
}

/** The history, and whether the film or series on the detail page is a favourite. */
export function createSavedReferencesState(
  core: Pick<BrowseCore, 'input' | 'services' | 'playlists' | 'place' | 'items'>,
): SavedUnit {
  const { library, userState } = core.services;
  const state = createStore<SavedState>({ history: [], favoriteId: null });
  const runHistory = createLatestRun();
  const runFavorite = createLatestRun();
  let copyCount = 0;

  function followFavorite() {
    const item = selectIsDetailPageOpen(core) ? selectDetailItem(core) : null;
    runFavorite(item && buildKey(item.id, copyCount), async (signal) => {
      const favoriteId = item && (await isInFavorites(library, item)) ? item.id : null;
      if (!signal.aborted) updateStore(state, { favoriteId });
    });
  }

  return {
    state,
    follow() {
      const { userStateRevision } = core.input.get();
      runHistory(
        buildKey(userStateRevision, core.playlists.state.get().playlistsReadyToken),
        async (signal) => {
          const history = await userState.listHistory();
          if (!signal.aborted) updateStore(state, { history });
        },
      );
      followFavorite();
    },
    stop() {
      runHistory(null);
      runFavorite(null);
    },
    noteCopies() {
      copyCount += 1;
      followFavorite();
    },
  };
}
