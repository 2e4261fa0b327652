import { type CatalogItem, createCatchupAsset } from '@qelvo/catalog';
import {
  type Asset,
  type ContentType,
  type GuideEntry,
  isSeriesRecord,
  type Playlist,
  type SavedReference,
} from '@qelvo/library';

type NamedPlaylist = Pick<Playlist, 'id' | 'name'>;

export interface RemoteReferenceInput {
  readonly providerId: string;
  readonly routeType: ContentType;
  readonly playlist?: NamedPlaylist | null;
  readonly item: CatalogItem;
  /** One of the item's episodes. If it is given, the reference stands for the episode. */
  readonly episode?: Asset | null;
}

type KindFields = Pick<SavedReference, 'kind' | 'seriesId' | 'playbackUrl'>;

function resolveKindFields({ item, episode }: RemoteReferenceInput): KindFields {
  if (episode) {
    return {
      kind: 'episode',
      seriesId: episode.seriesId || item.id || null,
      playbackUrl: episode.url || null,
    };
  }
  if (isSeriesRecord(item)) return { kind: 'series', seriesId: item.id || null, playbackUrl: null };
  return { kind: 'asset', seriesId: item.seriesId || null, playbackUrl: item.url || null };
}

export const resolveRemoteId = ({ xtreamId }: CatalogItem): number => Math.floor(xtreamId) || 0;

/**
 * Turns a record into a reference, to play it or to find it in the history. The reference has no playback
 * position yet.
 */
export function buildRemoteReference(input: RemoteReferenceInput): SavedReference {
  const { providerId, routeType, playlist, item, episode } = input;
  const record = episode ?? item;
  return {
    ...resolveKindFields(input),
    id: record.id,
    providerId,
    routeType,
    remoteId: resolveRemoteId(record),
    title: record.name,
    subtitle: (episode && item.name) || playlist?.name || null,
    imageUrl: record.iconUrl || null,
    playlistId: playlist?.id ?? null,
    playbackPosition: null,
    playbackDuration: null,
    updatedAt: new Date().toISOString(),
  };
}

export interface CatchupReferenceInput {
  readonly providerId: string;
  readonly playlist?: NamedPlaylist | null;
  /** The channel. */
  readonly asset: Asset;
  readonly guide: GuideEntry;
}

/**
 * Returns the reference that plays a past programme. Null when the channel has no archive or the programme
 * hasn't ended.
 */
export function buildCatchupReference(input: CatchupReferenceInput): SavedReference | null {
  const { asset, guide, ...origin } = input;
  const item = createCatchupAsset(asset, guide);
  return item && buildRemoteReference({ ...origin, routeType: 'live', item });
}
