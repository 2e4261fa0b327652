import { asRecord, type JsonRecord, parseAllowedFormats } from '@qelvo/catalog';
import type { Asset, Playlist, Provider, Series } from '@qelvo/library';
import {
  isTwoLetterFlag,
  mapIosTypeToLibraryType,
  normalizeNullableString,
  resolveBackupInt,
  resolveBoolean,
  resolveEpochSeconds,
  resolveLossyFloat,
  resolveText,
} from '../document/values';
import { normalizeImportedUrl, parseSeriesInfoXtreamIdFromDescription } from './addresses';

// Each `mapImported…` function turns one entry of a backup into a record. Where a field is read under two
// names, the second is the name in older backups.

/**
 * Throws an error if the entry is null, because then the backup is damaged. Any other value that isn't an
 * object is read as an empty object.
 */
function readEntry(kind: 'provider' | 'playlist' | 'asset' | 'series', value: unknown, index: number) {
  if (value === null) throw new Error(`Backup holds an empty ${kind} entry.`);
  const entry = asRecord(value);
  const id = normalizeNullableString(entry.id) ?? `${kind}:imported:${index + 1}`;
  return { entry, named: { id, name: resolveText(entry.name) } };
}

const readFormats = (entry: JsonRecord) =>
  parseAllowedFormats(normalizeNullableString(entry.allowed_formats) ?? 'ts,m3u8');

const readPlace = (entry: JsonRecord, index: number) => ({
  isProtected: resolveBoolean(entry.isProtected, false),
  sort: resolveBackupInt(entry.sort, index + 1),
});

const readItemFields = (entry: JsonRecord, index: number) => ({
  ...readPlace(entry, index),
  iconUrl: resolveText(entry.iconurl),
  tmdbId: resolveBackupInt(entry.tmdbID),
  tmdbRating: resolveLossyFloat(entry.tmdbRating),
  tmdbOverview: resolveText(entry.tmdbOverView),
  metadataBlob: null,
  addedAt: resolveEpochSeconds(entry.added),
  playlistId: normalizeNullableString(entry.playlistID),
  providerId: null,
});

export function mapImportedProvider(value: unknown, index: number): Provider {
  const { entry, named } = readEntry('provider', value, index);
  const url = normalizeImportedUrl(entry.url);
  const base = normalizeImportedUrl(entry.xtreamUrl);
  const isXtream = resolveBoolean(entry.isXtream, false) || (url === '' && base !== '');
  const allowedFormats = readFormats(entry);
  return {
    ...named,
    isXtream,
    url: isXtream ? '' : url,
    login: resolveText(entry.login),
    password: resolveText(entry.password),
    xtreamUrl: isXtream ? base.replace(/[^/]$/, '$&/') : '',
    flag: resolveBackupInt(entry.flag),
    isActive: resolveBoolean(entry.isActiv ?? entry.isActive ?? entry.is_active, true),
    allowedFormats,
    selectedFormat:
      normalizeNullableString(entry.selected_format) ?? allowedFormats[0] ?? (isXtream ? 'ts' : null),
    expirationDate: normalizeNullableString(entry.expirationDate ?? entry.expiration_date),
  };
}

export function mapImportedPlaylist(value: unknown, index: number): Playlist {
  const { entry, named } = readEntry('playlist', value, index);
  const icon = resolveText(entry.iconurl ?? entry.iconUrl);
  const isFlag = isTwoLetterFlag(icon);
  return {
    ...named,
    ...readPlace(entry, index),
    xtreamId: resolveBackupInt(entry.xtream_id ?? entry.xtreamId),
    description: resolveText(entry.desc),
    iconUrl: isFlag ? icon.toUpperCase() : icon,
    isSystemIcon: isFlag || resolveBoolean(entry.isSystemIcon, false) || resolveBackupInt(entry.flag) !== 0,
    isFavorite: true,
    type: mapIosTypeToLibraryType(entry.type),
    providerId: normalizeNullableString(entry.providerID),
  };
}

export function mapImportedAsset(value: unknown, index: number): Asset {
  const { entry, named } = readEntry('asset', value, index);
  return {
    ...named,
    ...readItemFields(entry, index),
    xtreamId: resolveBackupInt(entry.xtream_id),
    url: normalizeImportedUrl(entry.url),
    allowedFormats: readFormats(entry),
    year: null,
    xmltvChannelId: normalizeNullableString(entry.xmltvChannelID),
    type: mapIosTypeToLibraryType(entry.type),
    playerPosition: resolveBackupInt(entry.playerPosition),
    mediaLength: resolveBackupInt(entry.mediaLength),
    season: resolveBackupInt(entry.season),
    isDefaultVlc: resolveBoolean(entry.isDefaultVlc, false),
    hasCatchup: false,
    catchupDuration: 0,
    seriesId: null,
    playbackSourceAssetId: null,
  };
}

export function mapImportedSeries(value: unknown, index: number): Series {
  const { entry, named } = readEntry('series', value, index);
  const description = resolveText(entry.desc);
  const xtreamId = resolveBackupInt(entry.xtream_id);
  return {
    ...named,
    ...readItemFields(entry, index),
    xtreamId: xtreamId > 0 ? xtreamId : (parseSeriesInfoXtreamIdFromDescription(description) ?? 0),
    description,
    currentEpisodeId: null,
    sourceProviderId: null,
    sourceSeriesId: null,
  };
}
