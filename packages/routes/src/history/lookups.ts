import { findTitle } from '@qelvo/catalog';
import { appLibraryDatabase as library, resolveHistoryIdentity, type SavedReference } from '@qelvo/library';
import { type AppRoute, isPlaylistProtectedById } from '@qelvo/shell';
import { getPosterUrl } from '../artwork/choice';
import type { Card, Sections } from '../sections/contracts';
import { resolveItemRoute } from '../sections/routes';

type CardLook = Partial<Pick<Card, 'iconUrl' | 'isSystemIcon' | 'isProtected'>>;

async function resolveHistorySeriesDetailId({ id, kind, seriesId }: SavedReference): Promise<string> {
  if (kind === 'series' && id) return id;
  return seriesId || (await library.assets.getById(id))?.seriesId || id;
}

const readItem = async (entry: SavedReference) =>
  entry.routeType === 'serie'
    ? library.series.getById(await resolveHistorySeriesDetailId(entry))
    : library.assets.getById(entry.id);

async function readCardLook(entry: SavedReference): Promise<CardLook> {
  if (entry.kind === 'playlist') {
    const playlist = await library.playlists.getById(entry.id);
    if (!playlist) return { isProtected: await isPlaylistProtectedById(entry.id) };
    const { iconUrl, isSystemIcon, isProtected } = playlist;
    return { iconUrl, isSystemIcon, isProtected };
  }
  const item = await readItem(entry);
  const iconUrl = item && getPosterUrl(item);
  return iconUrl ? { iconUrl } : {};
}

/**
 * Returns the posters of films and series, and the icons and locks of playlists. The keys come from
 * `resolveHistoryIdentity`.
 */
export async function readCardLooks({ playlists, series, movies }: Sections<SavedReference>) {
  const read = async (entry: SavedReference) =>
    [resolveHistoryIdentity(entry), await readCardLook(entry)] as const;
  return new Map(await Promise.all([...playlists, ...series, ...movies].map(read)));
}

/**
 * If the provider has only one playlist of this type, returns its id. Otherwise returns the id of the
 * playlist with the name `subtitle`, or null when there is none.
 */
async function guessPlaylistId({ providerId, routeType, subtitle }: SavedReference) {
  const playlists = providerId ? await library.playlists.listByProviderAndType(providerId, [routeType]) : [];
  const wanted = subtitle?.trim().toLowerCase();
  const isWanted = (name: string) => playlists.length === 1 || name.trim().toLowerCase() === wanted;
  return playlists.find(({ name }) => isWanted(name))?.id ?? null;
}

/** Returns the route to the channel, film or series of a history entry. */
export async function resolveHistoryItemRoute(entry: SavedReference): Promise<AppRoute> {
  const { routeType } = entry;
  const isSeries = routeType === 'serie';
  const id = isSeries ? await resolveHistorySeriesDetailId(entry) : entry.id;
  const item = await findTitle(library, id, entry.playlistId);
  const playlistId = item?.playlistId || entry.playlistId;
  return resolveItemRoute('history', routeType, {
    assetId: item?.id ?? id,
    playlistId: playlistId || (isSeries ? await guessPlaylistId(entry) : null),
  });
}
