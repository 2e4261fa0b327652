/** Keep the spelling "serie" for series: stored records and their ids contain it. */
export const contentTypes = ['live', 'movie', 'serie'] as const;
export type ContentType = (typeof contentTypes)[number];

/** Seconds since the epoch; older data may hold milliseconds or a date text. 0 is a date, null is no date. */
export type AddedAt = number | string | null;

export interface Provider {
  readonly id: string;
  readonly name: string;
  /** URL of the M3U list; empty for an Xtream account. */
  readonly url: string;
  readonly login: string;
  readonly password: string;
  /** Base URL of the Xtream server; empty for an M3U provider. */
  readonly xtreamUrl: string;
  readonly flag: number;
  readonly isXtream: boolean;
  readonly isActive: boolean;
  readonly allowedFormats: readonly string[];
  readonly selectedFormat: string | null;
  readonly expirationDate: string | null;
}

/** A provider's category, a playlist of the user's own, or a favourite playlist. */
export interface Playlist {
  readonly id: string;
  readonly xtreamId: number;
  readonly name: string;
  readonly description: string;
  /** The URL of an image, or the name of a built-in icon when `isSystemIcon` is true. */
  readonly iconUrl: string;
  readonly isSystemIcon: boolean;
  readonly isProtected: boolean;
  readonly type: ContentType;
  readonly sort: number;
  /** Null for the user's own and favourite playlists. */
  readonly providerId: string | null;
  readonly itemCount?: number;
  readonly isFavorite?: boolean;
}

/** A live channel, a movie or an episode. */
export interface Asset {
  readonly id: string;
  readonly xtreamId: number;
  readonly name: string;
  readonly url: string;
  readonly allowedFormats: readonly string[];
  readonly year: number | null;
  readonly iconUrl: string;
  readonly sort: number;
  /**
   * For a channel of an Xtream server: the URL of its guide. For an M3U entry: the channel's id in a guide.
   */
  readonly xmltvChannelId: string | null;
  readonly isProtected: boolean;
  readonly type: ContentType;
  readonly tmdbId: number | null;
  readonly tmdbRating: number | null;
  readonly tmdbOverview: string;
  readonly metadataBlob: string | null;
  /** Where playback last stopped, in whole seconds. 0 if there is no such position. */
  readonly playerPosition: number;
  readonly mediaLength: number;
  readonly season: number | null;
  readonly addedAt: AddedAt;
  readonly isDefaultVlc: boolean;
  readonly hasCatchup: boolean;
  /** For how many hours the provider keeps past programmes. */
  readonly catchupDuration: number;
  readonly seriesId: string | null;
  readonly playlistId: string | null;
  /** Null on copies in the user's own and favourite playlists. */
  readonly providerId: string | null;
  /**
   * On a copy in the user's own playlists, or on a past programme: the id of the asset that it was made from.
   * Null on all other assets.
   */
  readonly playbackSourceAssetId: string | null;
  /**
   * On a copy in the user's own playlists: the playlist of the asset that was copied. While that playlist is
   * locked, the copy is locked too.
   */
  readonly sourcePlaylistId?: string | null;
  /**
   * True on a copy whose original was locked and then deleted. The copy stays locked until it is unlocked
   * itself.
   */
  readonly hasOwnLock?: boolean;
}

export interface Series {
  readonly id: string;
  readonly xtreamId: number;
  readonly name: string;
  readonly description: string;
  readonly iconUrl: string;
  readonly isProtected: boolean;
  readonly sort: number;
  readonly tmdbId: number | null;
  readonly tmdbRating: number | null;
  readonly tmdbOverview: string;
  readonly metadataBlob: string | null;
  readonly addedAt: AddedAt;
  /** `isSeriesRecord` recognises a series by this field, so it is present even when it is null. */
  readonly currentEpisodeId: string | null;
  readonly playlistId: string | null;
  readonly providerId: string | null;
  readonly sourceSeriesId: string | null;
  readonly sourceProviderId: string | null;
  /** `sourcePlaylistId` and `hasOwnLock` mean the same as in `Asset`. */
  readonly sourcePlaylistId?: string | null;
  readonly hasOwnLock?: boolean;
}

/** The fields of a record that its parental lock depends on. */
export interface Lockable {
  readonly id: string;
  readonly isProtected?: boolean;
  readonly name?: string;
  readonly url?: string | null;
  readonly playlistId?: string | null;
  readonly seriesId?: string | null;
}

/** One programme of a channel's guide. */
export interface GuideEntry {
  readonly id: string;
  readonly url: string;
  readonly channelId: string | null;
  readonly title: string;
  readonly description: string;
  readonly iconUrl: string;
  readonly startAt: string;
  readonly stopAt: string;
}

export interface LibrarySnapshot {
  readonly providers: readonly Provider[];
  readonly playlists: readonly Playlist[];
  readonly assets: readonly Asset[];
  readonly series: readonly Series[];
  readonly guides: readonly GuideEntry[];
}

export const createEmptyLibrarySnapshot = (): LibrarySnapshot => ({
  providers: [],
  playlists: [],
  assets: [],
  series: [],
  guides: [],
});

/** What a playlist holds: series in a playlist of series, assets in every other. */
export type CatalogItem = Asset | Series;

export const isSeriesRecord = (item: Asset | Series | null | undefined): item is Series =>
  !!item && 'currentEpisodeId' in item;

/**
 * An item of the watch history, or one that is to be played. Older versions of the app also stored favourites
 * in this form.
 */
export interface SavedReference {
  readonly id: string;
  readonly providerId: string;
  readonly routeType: ContentType;
  readonly kind: 'asset' | 'episode' | 'series' | 'playlist';
  readonly remoteId: number;
  readonly title: string;
  readonly subtitle: string | null;
  readonly imageUrl: string | null;
  readonly playlistId: string | null;
  readonly seriesId: string | null;
  readonly playbackUrl: string | null;
  /** Where playback last stopped, in whole seconds. Null if there is no such position. */
  readonly playbackPosition: number | null;
  readonly playbackDuration: number | null;
  readonly updatedAt: string;
  /** Only on play requests; never stored. */
  readonly subtitleUrl?: string | null;
}
