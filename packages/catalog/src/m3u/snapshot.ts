import { buildStableNumericId } from '@qelvo/common';
import {
  type Asset,
  comparePositions,
  contentTypes,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import { buildAssetId, buildEpisodeId, buildPlaylistId, buildSeriesId } from '../foundations/identifiers';
import { parseAllowedFormats } from '../foundations/values';
import { extractSeriesDescriptor } from './classification';
import type { M3uEntry } from './parser';
import { buildM3uAsset, buildM3uPlaylist, buildM3uSeries } from './records';
import { createUniqueIds } from './uniqueIds';

/** The records that the library gets from a provider's M3U text. */
export interface M3uSnapshot {
  readonly providerId: string;
  readonly providerUrl: string;
  readonly fetchedAt: string;
  readonly expiresAt: string;
  readonly playlists: readonly Playlist[];
  /**
   * Channels and films come first, sorted by their position in their group. The episodes follow in the order
   * of the M3U text.
   */
  readonly assets: readonly Asset[];
  readonly series: readonly Series[];
}

/** A playlist or series, and the number of its items that have been found so far. */
interface Counted<Item> {
  readonly record: Item;
  count: number;
}

/**
 * Turns the entries of a provider's M3U text into records, one by one. An entry that is repeated within its
 * group counts once.
 */
export const createSnapshotBuilder = (provider: Provider) => {
  const playlists = new Map<string, Counted<Playlist>>();
  const series = new Map<string, Counted<Series>>();
  /** `rows[0]` holds the first channel or film of every playlist, `rows[1]` the second ones, and so on. */
  const rows: Asset[][] = [];
  const episodes: Asset[] = [];
  const resolveAllowedFormats = createFormatResolver(provider);
  const claimId = createUniqueIds();

  const resolvePlaylist = ({ routeType, groupTitle }: M3uEntry) => {
    const name = groupTitle || provider.name;
    const { id } = claimId(buildPlaylistId(provider.id, routeType, name), name);
    return getOrAdd(playlists, id, () =>
      buildM3uPlaylist(id, name, routeType, playlists.size + 1, provider.id),
    );
  };

  const addEpisode = (entry: M3uEntry, playlist: Playlist) => {
    const { title, url, logoUrl } = entry;
    const { seriesTitle, season, episodeNumber, episodeTitle } = extractSeriesDescriptor(title);
    const seriesId = claimId(
      buildSeriesId(provider.id, playlist.id, seriesTitle),
      playlist.name,
      seriesTitle,
    ).id;
    const { id, isNew } = claimId(
      buildEpisodeId(provider.id, seriesId, title, url),
      playlist.name,
      title,
      url,
    );
    if (!isNew) return;
    const found = getOrAdd(series, seriesId, () =>
      buildM3uSeries(seriesId, seriesTitle, logoUrl, series.size + 1, playlist),
    );
    found.count += 1;
    const own = {
      id,
      xtreamId: buildStableNumericId(`${provider.id}::${seriesId}::${url}`),
      name: episodeTitle,
      iconUrl: logoUrl || found.record.iconUrl,
      sort: episodeNumber || found.count,
      season,
      seriesId,
    };
    episodes.push(buildM3uAsset(entry, playlist, resolveAllowedFormats(url), own));
  };

  const addAsset = (entry: M3uEntry, playlist: Counted<Playlist>) => {
    const { title, url, logoUrl, routeType } = entry;
    const plainId = buildAssetId(provider.id, routeType, title, url);
    const { id, isNew } = claimId(plainId, playlist.record.name, title, url);
    if (!isNew) return;
    playlist.count += 1;
    const own = {
      id,
      xtreamId: buildStableNumericId(`${provider.id}::${title}::${url}`),
      name: title,
      iconUrl: logoUrl,
      sort: playlist.count,
      season: null,
      seriesId: null,
    };
    const asset = buildM3uAsset(entry, playlist.record, resolveAllowedFormats(url), own);
    const row = rows[playlist.count - 1];
    if (row) row.push(asset);
    else rows.push([asset]);
  };

  return {
    add(entry: M3uEntry) {
      const playlist = resolvePlaylist(entry);
      if (entry.routeType === 'serie') addEpisode(entry, playlist.record);
      else addAsset(entry, playlist);
    },

    /**
     * Builds the snapshot of all added entries. Run it with `runInSlices`, so that the app doesn't freeze.
     */
    *finish(lifetimeMs: number): Generator<void, M3uSnapshot> {
      // `rows[0]` holds the first asset of every playlist, `rows[1]` the second ones, and so on. So only the
      // assets within a row must still be sorted, by name.
      const assets: Asset[] = [];
      for (const row of rows) {
        for (const asset of row.sort(comparePositions)) assets.push(asset);
        yield;
      }

      const counted = [...playlists.values()].map(({ record, count }) => ({ ...record, itemCount: count }));
      const now = Date.now();
      return {
        providerId: provider.id,
        providerUrl: provider.url,
        fetchedAt: new Date(now).toISOString(),
        expiresAt: new Date(now + lifetimeMs).toISOString(),
        playlists: contentTypes.flatMap((type) => counted.filter((playlist) => playlist.type === type)),
        assets: assets.concat(episodes),
        series: [...series.values()].map(({ record }) => record),
      };
    },
  };
};

const getOrAdd = <Item>(items: Map<string, Counted<Item>>, id: string, build: () => Item): Counted<Item> => {
  const known = items.get(id);
  if (known) return known;
  const added = { record: build(), count: 0 };
  items.set(id, added);
  return added;
};

/**
 * Returns a function that lists the stream formats of a URL: those of the provider, and the URL's own
 * extension. URLs with the same extension share one list, which saves memory.
 */
const createFormatResolver = ({ allowedFormats }: Provider) => {
  const known = new Map<string, readonly string[]>();
  return (url: string): readonly string[] => {
    const extension = /\.([a-z\d]+)(?:\?|$)/i.exec(url)?.[1] ?? '';
    const formats = known.get(extension) ?? parseAllowedFormats([...allowedFormats, extension]);
    known.set(extension, formats);
    return formats;
  };
};
