import type { PlaybackSession } from '../contracts';
import { type MpegtsConfig, resolveMpegtsConfig } from './players/mpegtsConfig';

/** What the engine reads beside the stream itself. */
export type PlaybackResourceKind =
  'metadata-probe' | 'container-subtitle-probe' | 'subtitle-manifest' | 'subtitle-resource';

export interface HtmlPlaybackSettings {
  readonly id: string;
  readonly label: string;
  readonly enginePreference: 'native' | 'dash-player-first';
  readonly enableHlsPlayerFallback: boolean;
  /** An HLS URL is given to the HLS player first, and not to the element's own playback. */
  readonly preferHlsPlayerForHls: boolean;
  readonly enableMpegTsFallback: boolean;
  /** After a media error a film is loaded once more, at the place where it stopped. */
  readonly enableErrorResumeReplay: boolean;
  /** Also try each URL with http and https swapped. */
  readonly enableProtocolRetry: boolean;
  readonly httpsOnlyStreams: boolean;
  readonly mutedPlayback: boolean;
  readonly mpegtsConfig: MpegtsConfig;
  readonly probeVodMetadata: boolean;
  readonly enableContainerSubtitleExtraction: boolean;
  readonly containerSubtitleExtractionDisabledReason: string;
  readonly enableWebPlayerSubtitleProbe: boolean;
  readonly webPlayerSubtitleProbeTimeoutMs: number;
  readonly subtitleProbeTimeoutMs: number;
  /** Unload the element while a probe reads the file, because many accounts allow only one connection. */
  readonly suspendMediaForContainerSubtitleProbe: boolean;
  readonly containerSubtitleProbeReleaseDelayMs: number;
  /** Changes the URL of such a resource before it is requested. The stream's own URL is never changed. */
  mapPlaybackResourceUrl?(rawUrl: string, kind: PlaybackResourceKind): string;
  configureVideoElement?(video: HTMLVideoElement, session: PlaybackSession): void;
}

export type HtmlPlaybackOptions = Partial<HtmlPlaybackSettings>;

export const defaultWebPlayerSubtitleProbeTimeoutMs = 1000;
const defaultSubtitleProbeTimeoutMs = 6000;
const defaultReleaseDelayMs = 1000;

const resolveDelay = (value: number | undefined, fallback: number) =>
  value !== undefined && Number.isFinite(value) && value >= 0 ? Math.floor(value) : fallback;

const resolveTimeout = (value: number | undefined, fallback: number) =>
  value === 0 ? fallback : resolveDelay(value, fallback);

export const resolveHtmlPlaybackSettings = (options: HtmlPlaybackOptions): HtmlPlaybackSettings => ({
  ...options,
  id: options.id || 'html-media',
  label: options.label || 'HTML5 media element',
  enginePreference: options.enginePreference ?? 'native',
  enableHlsPlayerFallback: options.enableHlsPlayerFallback ?? true,
  preferHlsPlayerForHls: options.preferHlsPlayerForHls ?? false,
  enableMpegTsFallback: options.enableMpegTsFallback ?? true,
  enableErrorResumeReplay: options.enableErrorResumeReplay ?? false,
  enableProtocolRetry: options.enableProtocolRetry ?? true,
  httpsOnlyStreams: options.httpsOnlyStreams ?? false,
  mutedPlayback: options.mutedPlayback ?? false,
  mpegtsConfig: resolveMpegtsConfig(options.mpegtsConfig),
  probeVodMetadata: options.probeVodMetadata ?? true,
  enableContainerSubtitleExtraction: options.enableContainerSubtitleExtraction ?? true,
  containerSubtitleExtractionDisabledReason:
    options.containerSubtitleExtractionDisabledReason || 'container-subtitle-extraction-disabled',
  enableWebPlayerSubtitleProbe: options.enableWebPlayerSubtitleProbe ?? false,
  webPlayerSubtitleProbeTimeoutMs: resolveTimeout(
    options.webPlayerSubtitleProbeTimeoutMs,
    defaultWebPlayerSubtitleProbeTimeoutMs,
  ),
  subtitleProbeTimeoutMs: resolveTimeout(options.subtitleProbeTimeoutMs, defaultSubtitleProbeTimeoutMs),
  suspendMediaForContainerSubtitleProbe: options.suspendMediaForContainerSubtitleProbe ?? false,
  containerSubtitleProbeReleaseDelayMs: resolveDelay(
    options.containerSubtitleProbeReleaseDelayMs,
    defaultReleaseDelayMs,
  ),
});
