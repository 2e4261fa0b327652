import { type ContentType, contentTypes, type Playlist, type Provider } from '@qelvo/library';
import { M3uBrowseError, XtreamBrowseError } from '../contracts';
import { isAccountAnswer } from '../xtream/answers';
import type { MaterializationContext } from './context';
import { createLockHeirs } from './lockHeirs';
import type { PlaylistItems } from './playlistItems';
import { type Report, stageNames } from './progress';
import { buildProviderWidePlaylist, isProviderWide } from './providerWide';

/** The categories that a provider lists now, and those that the library held before. */
export interface Listing {
  readonly provider: Provider;
  readonly categories: readonly Playlist[];
  readonly stored: readonly Playlist[];
}

/**
 * Returns the error for a provider that lists nothing. If an Xtream server has listed something before, the
 * server counts as faulty.
 */
export const createEmptyCatalogError = ({ provider, stored }: Listing): Error =>
  provider.isXtream
    ? new XtreamBrowseError(stored.length > 0 ? 'bad_response' : 'empty_playlist', 'The panel lists nothing.')
    : new M3uBrowseError('empty_playlist', 'The playlist has no entries.');

/**
 * An old Xtream server answers with the account data when it doesn't have the requested content type. This
 * counts as an empty list, unless the library already holds playlists of that type.
 */
export const orNoneIfLacking = <Item>(
  request: Promise<readonly Item[]>,
  type: ContentType,
  stored: readonly Playlist[],
): Promise<readonly Item[]> =>
  request.catch((error: unknown) => {
    if (isAccountAnswer(error) && !stored.some((playlist) => playlist.type === type)) return [];
    throw error;
  });

/** Fetches a provider's categories, checks them and stores them in the library. */
export const createProviderPlaylists = (context: MaterializationContext, playlistItems: PlaylistItems) => {
  const { database, markers, resolveBrowser, announcePlaylists } = context;
  const { libraryStore } = database;
  const handOnLocks = createLockHeirs(context);

  /**
   * Returns the provider's stored categories. Favourite playlists are left out: they may have a provider's
   * id, but belong to the person.
   */
  const listProviderPlaylists = async (providerId: string, types?: readonly ContentType[]) =>
    (await database.playlists.listByProviderAndType(providerId, types)).filter(
      (playlist) => !playlist.isFavorite,
    );

  /**
   * Requests the provider's categories. An empty answer is an error if categories are stored, because
   * accepting it would remove them all.
   */
  const listRemotePlaylists = async (provider: Provider, report?: Report): Promise<Listing> => {
    const stored = await listProviderPlaylists(provider.id);
    const categories: Playlist[] = [];
    // Some servers answer only one request of an account at a time.
    for (const type of contentTypes) {
      report?.(`fetching-${stageNames[type]}-categories`);
      const request = resolveBrowser(provider).listPlaylists(provider, type);
      categories.push(...(await orNoneIfLacking(request, type, stored)));
    }
    const listing = { provider, categories, stored };
    if (categories.length === 0) {
      // Without this, the next request would get the empty answer again, from the cache.
      await resolveBrowser(provider).clearCache({ providerId: provider.id });
      if (stored.length > 0) throw createEmptyCatalogError(listing);
    }
    // Move the parental locks to the new categories now, while the old categories and their items are still
    // stored for comparison.
    for (const type of contentTypes) {
      await handOnLocks(provider, type, async () => categories.filter((category) => category.type === type));
    }
    return listing;
  };

  const clearPlaylistData = async (providerId: string, playlist: Playlist) => {
    await playlistItems.waitForPendingPlaylistPersistence(providerId);
    playlistItems.dropPlaylist(providerId, playlist);
    const seriesIds = await libraryStore.deletePlaylistWithItems(playlist.id);
    await markers.remove(markers.playlistItems(providerId, playlist.id));
    for (const id of seriesIds) await markers.remove(markers.seriesEpisodes(providerId, id));
  };

  const storePlaylists = async (playlists: readonly Playlist[]) => {
    await libraryStore.upsertPlaylists(playlists);
    announcePlaylists();
  };

  const replaceProviderPlaylists = async ({ provider, categories, stored }: Listing) => {
    // A provider-wide playlist holds the items whose category the provider doesn't list, so it is never among
    // `categories`. `setProviderWideCount` removes it when it is empty.
    const providerWide = stored
      .filter((playlist) => isProviderWide(provider.id, playlist))
      .map(({ type, itemCount }) => buildProviderWidePlaylist(provider, type, categories, itemCount));
    const next = [...categories, ...providerWide];
    const storedIds = new Set(stored.map(({ id }) => id));
    const nextIds = new Set(next.map(({ id }) => id));
    const removed = stored.filter(({ id }) => !nextIds.has(id));
    const added = next.filter(({ id }) => !storedIds.has(id));
    // The marker of a type says that all items of the type are stored. That ends here: the items of a new
    // category are missing, and those of a removed one may now be in another. The markers go first, because
    // the app could be closed at any moment.
    const changedTypes = new Set([...removed, ...added].map(({ type }) => type));
    for (const type of changedTypes) await markers.remove(markers.typeItems(provider.id, type));
    for (const playlist of removed) await clearPlaylistData(provider.id, playlist);
    await storePlaylists(next);
  };

  /**
   * Stores the playlist for the items whose category the provider doesn't list. If `count` is 0, removes it.
   */
  const setProviderWideCount = async (
    { provider, categories }: Listing,
    type: ContentType,
    count: number,
  ) => {
    const playlist = buildProviderWidePlaylist(provider, type, categories, count);
    if (count > 0) await storePlaylists([playlist]);
    else if (await database.playlists.getById(playlist.id)) await clearPlaylistData(provider.id, playlist);
  };

  return { listProviderPlaylists, listRemotePlaylists, replaceProviderPlaylists, setProviderWideCount };
};

export type ProviderPlaylists = ReturnType<typeof createProviderPlaylists>;
