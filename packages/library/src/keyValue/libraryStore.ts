/*
 * Carries out the larger writes of the library, such as replacing or deleting all items of a
 * playlist or provider. Simple calls go straight to the collections. The others run as one change
 * of the state, so that reading, filtering and merging see the same stored lists. Replacing calls
 * pass the new records through `applyLocks` with the locks read in that same change.
 */
import type { IdSpan, LibraryDatabase, LibraryStore } from '../database';
import { applyLocks } from '../locks';
import type { CatalogItem, Series } from '../records';
import { upsertById, withoutId } from './queries';
import type { LibraryState } from './state';

/**
 * The start is exclusive and the end inclusive, so spans that follow each other share no id. From
 * 'a' up to 'c', 'b' and 'c' are within and 'a' isn't. Null leaves that side open.
 */
const isWithin = (id: string, { after, upTo }: IdSpan) =>
  (after === null || id > after) && (upTo === null || id <= upTo);

const wholeSpan: IdSpan = { after: null, upTo: null };

export function createLibraryStore(
  { withMutableCollection, withMutableState }: LibraryState,
  { providers, assets, series }: Pick<LibraryDatabase, 'providers' | 'assets' | 'series'>,
): LibraryStore {
  return {
    activateProvider: providers.setActive,
    upsertPlaylists: (given) =>
      withMutableCollection('playlists', (stored, locks) => upsertById(stored, applyLocks(locks, given))),
    upsertAssets: assets.upsertMany,
    upsertSeries: series.upsertMany,
    upsertEpisodes: assets.upsertMany,
    deleteAssetsForPlaylist: assets.deleteForPlaylist,
    deleteSeriesForPlaylist: series.deleteForPlaylist,

    // Leaves the provider's own record and the guides in place.
    clearProviderData(providerId) {
      const isKept = (item: { readonly providerId: string | null }) => item.providerId !== providerId;
      return withMutableState((state) => ({
        ...state,
        playlists: state.playlists.filter(isKept),
        assets: state.assets.filter(isKept),
        series: state.series.filter(isKept),
      }));
    },
    // Drops the old assets of this playlist and type first, so those missing from `given`
    // disappear. The merge by id then keeps a given asset from being stored twice if its id
    // survived the filter.
    replaceAssetsForPlaylist: (playlistId, type, given) =>
      withMutableCollection('assets', (stored, locks) =>
        upsertById(
          stored.filter((asset) => asset.playlistId !== playlistId || asset.type !== type),
          applyLocks(locks, given),
        ),
      ),
    replaceSeriesForPlaylist: (playlistId, given) =>
      withMutableCollection('series', (stored, locks) =>
        upsertById(
          stored.filter((each) => each.playlistId !== playlistId),
          applyLocks(locks, given),
        ),
      ),
    // Only ids within the span are dropped, which lets a caller replace a long list piece by
    // piece.
    replaceAssetsForProviderAndType: (providerId, type, given, span = wholeSpan) =>
      withMutableCollection('assets', (stored, locks) =>
        upsertById(
          stored.filter(
            (asset) => asset.providerId !== providerId || asset.type !== type || !isWithin(asset.id, span),
          ),
          applyLocks(locks, given),
        ),
      ),
    // Returns the ids of the series that are gone for good. With s1 and s2 stored and s2 and s3
    // given, it returns s1 and deletes its episodes, while those of s2 stay.
    async replaceSeriesForProvider(providerId, given, span = wholeSpan) {
      const kept = new Set(given.map(({ id }) => id));
      const isReplaced = (series: Series) => series.providerId === providerId && isWithin(series.id, span);
      let removed: string[] = [];
      await withMutableState((state, locks) => {
        removed = state.series.filter((each) => isReplaced(each) && !kept.has(each.id)).map(({ id }) => id);
        // The type admits null because an asset's `seriesId` can be null. Null itself is never in
        // the set, so assets without a series stay.
        const gone = new Set<string | null>(removed);
        return {
          ...state,
          series: upsertById(
            state.series.filter((each) => !isReplaced(each)),
            applyLocks(locks, given),
          ),
          assets: state.assets.filter(
            (asset) => asset.providerId !== providerId || asset.type !== 'serie' || !gone.has(asset.seriesId),
          ),
        };
      });
      return removed;
    },
    // Episodes of the deleted series go too, even if they carry another playlist's id.
    async deletePlaylistWithItems(playlistId) {
      const isKept = (item: CatalogItem) => item.playlistId !== playlistId;
      let seriesIds: string[] = [];
      await withMutableState((state) => {
        seriesIds = state.series.filter((each) => !isKept(each)).map(({ id }) => id);
        const gone = new Set<string | null>(seriesIds);
        return {
          ...state,
          playlists: withoutId(state.playlists, playlistId),
          series: state.series.filter(isKept),
          assets: state.assets.filter((asset) => isKept(asset) && !gone.has(asset.seriesId)),
        };
      });
      return seriesIds;
    },
    // Finds the episodes through the stored series, so it has to run before those series are
    // deleted. The series themselves stay.
    deleteEpisodesForSeriesInPlaylist: (playlistId) =>
      withMutableState((state) => {
        const seriesIds = new Set<string | null>(
          state.series.filter((each) => each.playlistId === playlistId).map(({ id }) => id),
        );
        return {
          ...state,
          assets: state.assets.filter((asset) => asset.type !== 'serie' || !seriesIds.has(asset.seriesId)),
        };
      }),
  };
}
