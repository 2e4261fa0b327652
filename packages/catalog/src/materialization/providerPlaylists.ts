import { type ContentType, contentTypes, type Playlist, type Provider } from '@qelvo/library';
import { M3uBrowseError, XtreamBrowseError } from '../contracts';
import { isAccountAnswer } from '../xtream/answers';
import type { MaterializationContext } from './context';
import { createLockHeirs } from './lockHeirs';
import type { PlaylistItems } from './playlistItems';
import { type Report, stageNames } from './progress';
import { buildProviderWidePlaylist, isProviderWide } from './providerWide';

/** What a provider lists now, beside what the library held of it. */
export interface Listing {
  readonly provider: Provider;
  readonly categories: readonly Playlist[];
  readonly stored: readonly Playlist[];
}

/** A provider that had a catalogue doesn't lose all of it: such an answer is a fault of its server. */
export const createEmptyCatalogError = ({ provider, stored }: Listing): Error =>
  provider.isXtream
    ? new XtreamBrowseError(stored.length > 0 ? 'bad_response' : 'empty_playlist', 'The panel lists nothing.')
    : new M3uBrowseError('empty_playlist', 'The playlist has no entries.');

/** An older panel answers with the account where it lacks a type. It can't lack one that it had before. */
export const orNoneIfLacking = <Item>(
  request: Promise<readonly Item[]>,
  type: ContentType,
  stored: readonly Playlist[],
): Promise<readonly Item[]> =>
  request.catch((error: unknown) => {
    if (isAccountAnswer(error) && !stored.some((playlist) => playlist.type === type)) return [];
    throw error;
  });

/** A provider's categories: asked of it, checked, and kept in the library. */
export const createProviderPlaylists = (context: MaterializationContext, playlistItems: PlaylistItems) => {
  const { database, markers, keepLocks, resolveBrowser } = context;
  const { libraryStore } = database;
  const handOnLocks = createLockHeirs(context);

  /** Favourite playlists may carry a provider's id, but they are the person's own. */
  const listProviderPlaylists = async (providerId: string, types?: readonly ContentType[]) =>
    (await database.playlists.listByProviderAndType(providerId, types)).filter(
      (playlist) => !playlist.isFavorite,
    );

  /** Changes no record, and fails on an answer that would wipe what is stored. */
  const listRemotePlaylists = async (provider: Provider, report?: Report): Promise<Listing> => {
    const stored = await listProviderPlaylists(provider.id);
    const requests = contentTypes.map((type) => {
      report?.(`fetching-${stageNames[type]}-categories`);
      return orNoneIfLacking(resolveBrowser(provider).listPlaylists(provider, type), type, stored);
    });
    const listing = { provider, categories: (await Promise.all(requests)).flat(), stored };
    if (listing.categories.length === 0 && stored.length > 0) {
      // Kept by the client, the empty answer would be given to whatever is opened next.
      await resolveBrowser(provider).clearCache({ providerId: provider.id });
      throw createEmptyCatalogError(listing);
    }
    // Now, while the old categories and their items are still there to compare with.
    for (const type of contentTypes) {
      await handOnLocks(provider, type, async () =>
        listing.categories.filter((category) => category.type === type),
      );
    }
    return listing;
  };

  const clearPlaylistData = async (providerId: string, playlist: Playlist) => {
    await playlistItems.waitForPendingPlaylistPersistence(providerId);
    playlistItems.dropPlaylist(providerId, playlist);
    const series = await database.series.listByPlaylist(playlist.id);
    await libraryStore.deleteAssetsForPlaylist(playlist.id, playlist.type);
    await libraryStore.deleteEpisodesForSeriesInPlaylist(playlist.id);
    await libraryStore.deleteSeriesForPlaylist(playlist.id);
    await database.playlists.remove(playlist.id);
    await markers.remove(markers.playlistItems(providerId, playlist.id));
    for (const { id } of series) await markers.remove(markers.seriesEpisodes(providerId, id));
  };

  const replaceProviderPlaylists = async ({ provider, categories, stored }: Listing) => {
    // No list of categories tells of these: only a list of all items can end them.
    const providerWide = stored
      .filter((playlist) => isProviderWide(provider.id, playlist))
      .map(({ type, itemCount }) => buildProviderWidePlaylist(provider, type, categories, itemCount));
    const next = [...categories, ...providerWide];
    const storedIds = new Set(stored.map(({ id }) => id));
    const nextIds = new Set(next.map(({ id }) => id));
    for (const playlist of stored) {
      if (!nextIds.has(playlist.id)) await clearPlaylistData(provider.id, playlist);
    }
    // A type's marker speaks for the categories known when it was set, not for new ones.
    const newTypes = new Set(next.filter(({ id }) => !storedIds.has(id)).map(({ type }) => type));
    for (const type of newTypes) await markers.remove(markers.typeItems(provider.id, type));
    await libraryStore.upsertPlaylists(await keepLocks(next));
    await markers.set(markers.providerPlaylists(provider.id));
  };

  /** The provider-wide playlist of a type is there just while it has items. */
  const setProviderWideCount = async (
    { provider, categories }: Listing,
    type: ContentType,
    count: number,
  ) => {
    const playlist = buildProviderWidePlaylist(provider, type, categories, count);
    if (count > 0) await libraryStore.upsertPlaylists(await keepLocks([playlist]));
    else if (await database.playlists.getById(playlist.id)) await clearPlaylistData(provider.id, playlist);
  };

  return { listProviderPlaylists, listRemotePlaylists, replaceProviderPlaylists, setProviderWideCount };
};

export type ProviderPlaylists = ReturnType<typeof createProviderPlaylists>;
