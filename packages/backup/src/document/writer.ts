/*
 * Turns the library's providers and favorites into one backup document. Records that depend on a
 * playlist file on this computer are dropped first, so the ids and positions are worked out from
 * what remains. Each list then goes through the same step, which puts the export id in front of
 * the fields built by that list's describe function. The map of playlist export ids is shared
 * between the playlists and the assets and series that point to them, so these references still
 * match inside the document.
 */
import { isDesktopManagedM3uProviderUrl } from '@qelvo/bridge/managedM3u';
import {
  buildXtreamSeriesInfoUrl,
  parseAllowedFormats,
  resolvePanelBase,
  serializeAllowedFormats,
} from '@qelvo/catalog';
import {
  type Asset,
  defaultFavoritePlaylists,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import { buildExportIdMap } from './exportIds';
import type { BackupDocument } from './format';
import {
  isTwoLetterFlag,
  mapLibraryTypeToIosType,
  normalizeNullableString,
  resolveBackupInt,
  resolveEpochSeconds,
  resolveIosInt,
  resolveIosOptionalXtreamId,
  resolveIosPlaylistXtreamId,
  resolveIosSort,
  resolveLossyFloat,
  resolveText,
} from './values';

// Qelvo's iOS edition reads these backups too. So the keys in the JSON must keep their names and their order.

export interface BackupContent {
  readonly providers: readonly Provider[];
  readonly favoritePlaylists: readonly Playlist[];
  readonly favoriteAssets: readonly Asset[];
  readonly favoriteSeries: readonly Series[];
}

type ExportIds = ReadonlyMap<string, string>;

/**
 * True if the provider is an M3U file on this computer. Backups leave it out, because other devices don't
 * have the file.
 */
export const isLocalFileProvider = ({ url }: Provider): boolean => isDesktopManagedM3uProviderUrl(url);

/**
 * The set's type admits null, so a nullable `providerId` or `playlistId` can be looked up without
 * a check. The ids put in are strings, so a lookup of null gives false and a record without a
 * provider or playlist is kept.
 */
const collectIds = (records: readonly { readonly id: string }[]) =>
  new Set<string | null>(records.map(({ id }) => id));

/**
 * The removal cascades in a fixed order: local providers, then the playlists of those providers,
 * then the items that belong to either. If provider A is a local file and playlist P belongs to A,
 * an asset in P is dropped even when its own `providerId` is null. Without this, the document
 * would hold references to records it doesn't contain.
 */
function leaveOutLocalFiles(content: BackupContent): BackupContent {
  const providerIds = collectIds(content.providers.filter(isLocalFileProvider));
  const playlistIds = collectIds(
    content.favoritePlaylists.filter(({ providerId }) => providerIds.has(providerId)),
  );
  const isWritten = (item: Asset | Series) =>
    !providerIds.has(item.providerId) && !playlistIds.has(item.playlistId);
  // A series has a second link, `sourceProviderId`, so it is also dropped when only that one
  // points to a local file.
  return {
    providers: content.providers.filter(({ id }) => !providerIds.has(id)),
    favoritePlaylists: content.favoritePlaylists.filter(({ id }) => !playlistIds.has(id)),
    favoriteAssets: content.favoriteAssets.filter(isWritten),
    favoriteSeries: content.favoriteSeries.filter(
      (series) => isWritten(series) && !providerIds.has(series.sourceProviderId),
    ),
  };
}

/**
 * Must get the same map that wrote the playlists' own ids. A playlist id that isn't in the map is
 * written unchanged, and an item without a playlist gets no relation.
 */
function resolveExportRelationId({ playlistId }: Asset | Series, playlistIds: ExportIds): string | null {
  const id = normalizeNullableString(playlistId);
  return id && (playlistIds.get(id) ?? id);
}

/** Leaves out built-in icons that aren't flags, because the iOS edition doesn't have them. */
function resolvePlaylistIconForIosExport({ iconUrl, isSystemIcon }: Playlist) {
  const icon = resolveText(iconUrl);
  // An icon that isn't built in keeps its text as it is. For built-in ones, the flag test decides
  // both fields together, so `isSystemIcon` is never true beside an empty icon that was left out.
  if (!isSystemIcon) return { iconurl: icon, isSystemIcon: false };
  const isFlag = isTwoLetterFlag(icon);
  return { iconurl: isFlag ? icon.toUpperCase() : '', isSystemIcon: isFlag };
}

/**
 * Gives a series without a description the URL of its details on the panel. This needs an Xtream
 * provider among the exported ones with login, password and panel URL, and a series id that is
 * neither missing nor zero. Otherwise the description stays null.
 */
function buildSeriesDescriptionFallback({ providerId, xtreamId }: Series, providers: readonly Provider[]) {
  const provider = providers.find(({ id }) => id === providerId);
  return provider?.isXtream && provider.login && provider.password && provider.xtreamUrl && xtreamId
    ? buildXtreamSeriesInfoUrl(provider, resolveBackupInt(xtreamId))
    : null;
}

/**
 * An Xtream provider is written with its panel base and an empty `url`, any other provider the
 * other way round. The selected format is the stored one, else the first allowed one, else "ts"
 * for Xtream and an empty text for the rest.
 */
const describeProvider = (provider: Provider) => ({
  name: provider.name,
  url: provider.isXtream ? '' : provider.url,
  login: provider.login,
  password: provider.password,
  xtreamUrl: provider.isXtream ? resolvePanelBase(provider.xtreamUrl) : '',
  isXtream: provider.isXtream,
  isActiv: provider.isActive,
  allowed_formats: serializeAllowedFormats(provider.allowedFormats),
  selected_format:
    normalizeNullableString(provider.selectedFormat) ??
    parseAllowedFormats(provider.allowedFormats)[0] ??
    (provider.isXtream ? 'ts' : ''),
  expirationDate: normalizeNullableString(provider.expirationDate),
  flag: resolveBackupInt(provider.flag),
  iconurl: '',
});

/**
 * The spread stands between `desc` and `isProtected` because it adds `iconurl` and `isSystemIcon`
 * at exactly that place in the JSON. Default playlists are written as unprotected, whatever their
 * own flag says.
 */
const describePlaylist = (playlist: Playlist, position: number) => ({
  xtream_id: resolveIosPlaylistXtreamId(playlist.xtreamId),
  name: resolveText(playlist.name),
  desc: resolveText(playlist.description),
  ...resolvePlaylistIconForIosExport(playlist),
  isProtected: playlist.isProtected && !defaultFavoritePlaylists.some(({ id }) => id === playlist.id),
  type: mapLibraryTypeToIosType(playlist.type),
  sort: resolveIosSort(playlist.sort, position),
});

/**
 * Assets and series share these three keys. Each caller spreads them at the place where they
 * belong in its own key order.
 */
const describeFilmData = (item: Asset | Series) => ({
  tmdbID: resolveIosInt(item.tmdbId),
  tmdbRating: resolveLossyFloat(item.tmdbRating),
  tmdbOverView: normalizeNullableString(item.tmdbOverview),
});

const describeAsset = (asset: Asset, position: number, playlistIds: ExportIds) => ({
  xtream_id: resolveIosOptionalXtreamId(asset.xtreamId),
  name: normalizeNullableString(asset.name),
  iconurl: normalizeNullableString(asset.iconUrl),
  url: normalizeNullableString(asset.url),
  type: mapLibraryTypeToIosType(asset.type),
  sort: resolveIosSort(asset.sort, position),
  added: resolveEpochSeconds(asset.addedAt),
  season: resolveIosInt(asset.season),
  playlistID: resolveExportRelationId(asset, playlistIds),
  isProtected: asset.isProtected,
  isDefaultVlc: asset.isDefaultVlc,
  allowed_formats: serializeAllowedFormats(asset.allowedFormats),
  mediaLength: resolveBackupInt(asset.mediaLength),
  playerPosition: resolveBackupInt(asset.playerPosition),
  ...describeFilmData(asset),
  xmltvChannelID: normalizeNullableString(asset.xmltvChannelId),
});

/**
 * The providers are needed only for the description: the fallback URL is built when the series has
 * no description of its own.
 */
const describeSeries = (
  series: Series,
  position: number,
  playlistIds: ExportIds,
  providers: readonly Provider[],
) => ({
  xtream_id: resolveIosOptionalXtreamId(series.xtreamId),
  name: normalizeNullableString(series.name),
  desc: normalizeNullableString(series.description) ?? buildSeriesDescriptionFallback(series, providers),
  iconurl: normalizeNullableString(series.iconUrl),
  playlistID: resolveExportRelationId(series, playlistIds),
  isProtected: series.isProtected,
  sort: resolveIosSort(series.sort, position),
  added: resolveEpochSeconds(series.addedAt),
  ...describeFilmData(series),
});

/**
 * Positions start at 1 and count the records that are written, not those in the library. If the
 * first of three playlists was dropped, the second gets position 1. A record without an entry in
 * the map keeps its own id.
 */
const writeEntries = <Item extends { readonly id: string }>(
  records: readonly Item[],
  exportIds: ExportIds,
  describe: (record: Item, position: number) => object,
) =>
  records.map((record, index) => ({
    id: exportIds.get(record.id) ?? record.id,
    ...describe(record, index + 1),
  }));

/**
 * `now` can be passed in to get a fixed creation time. The fraction of a second is cut off, so
 * 10:00:00.123Z becomes 10:00:00Z.
 */
export function createIosBackupFormat(
  input: BackupContent & { readonly appVersion: string; readonly now?: Date },
): BackupDocument {
  const { providers, favoritePlaylists, favoriteAssets, favoriteSeries } = leaveOutLocalFiles(input);
  // Built from the filtered playlists and used three times below: for the playlists' own ids and
  // for the `playlistID` of assets and series. Separate maps could make these differ.
  const playlistIds = buildExportIdMap('playlist', favoritePlaylists);
  return {
    appVersion: input.appVersion,
    createdAt: (input.now ?? new Date()).toISOString().replace(/\.\d+Z$/, 'Z'),
    version: 1,
    providers: writeEntries(providers, buildExportIdMap('provider', providers), describeProvider),
    favoritePlaylists: writeEntries(favoritePlaylists, playlistIds, describePlaylist),
    favoriteAssets: writeEntries(
      favoriteAssets,
      buildExportIdMap('asset', favoriteAssets),
      (asset, position) => describeAsset(asset, position, playlistIds),
    ),
    favoriteSeries: writeEntries(
      favoriteSeries,
      buildExportIdMap('series', favoriteSeries),
      (series, position) => describeSeries(series, position, playlistIds, providers),
    ),
    favoriteEpisodes: [],
  };
}
