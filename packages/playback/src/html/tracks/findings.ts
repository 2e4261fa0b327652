import { resolvePlaybackSessionKey } from '../../contracts';
import { describeFailure, logPlaybackDebug } from '../../log';
import type { ContainerSubtitles, MediaMetadataTrack, SubtitleCue } from '../../probing/contracts';
import type { Mount } from '../mount';
import type { PlaybackResourceKind } from '../options';

/** A subtitle track that the app has found in the media file or beside it. The video element lacks it. */
export type DiscoveredSubtitleTrack = CueTrack | LinkedTrack;

interface NamedTrack {
  readonly id: string;
  readonly label: string;
  readonly language: string | null;
}

/** A track whose texts are known already. `createCueRenderer` shows them. */
export interface CueTrack extends NamedTrack {
  readonly cues: readonly SubtitleCue[];
  readonly complete: boolean;
}

/** A track that the video element loads and draws by itself. */
export interface LinkedTrack extends NamedTrack {
  readonly url: string;
}

export const discoveredIdPrefix = 'ext:';

/** Each key is the URL from which the subtitles were read. The caches last as long as the adapter. */
export interface SubtitleCaches {
  readonly containerSubtitleCache: Map<string, ContainerSubtitles>;
  readonly externalSubtitleCache: Map<string, CueTrack[]>;
}

/** What is known so far about the tracks of the mounted film or channel. */
export interface Findings extends SubtitleCaches {
  readonly mount: Mount;
  extractedMetadata: readonly MediaMetadataTrack[];
  hasMediaInfoMetadataForSession: boolean;
  discoveredExternalSubtitleTracks: readonly DiscoveredSubtitleTrack[];
}

const maxCacheEntries = 12;

export function rememberSubtitleCacheValue<Value>(cache: Map<string, Value>, key: string, value: Value) {
  cache.delete(key);
  cache.set(key, value);
  for (const oldKey of [...cache.keys()].slice(0, -maxCacheEntries)) cache.delete(oldKey);
}

export function mapAuxiliaryResourceUrl({ settings }: Mount, rawUrl: string, kind: PlaybackResourceKind) {
  try {
    return settings.mapPlaybackResourceUrl?.(rawUrl, kind) || rawUrl;
  } catch (error) {
    logPlaybackDebug('resource-url-map-failed', { kind, resource: rawUrl, reason: describeFailure(error) });
    return rawUrl;
  }
}

export function logSubtitleProbeStep(
  { session }: Mount,
  step: string,
  details: Readonly<Record<string, unknown>>,
) {
  const sessionKey = resolvePlaybackSessionKey(session);
  logPlaybackDebug(`subtitle-probe-${step}`, { sessionKey, streamUrl: session.streamUrl, ...details });
}
