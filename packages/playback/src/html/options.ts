import type { PlaybackSession } from '../contracts';
import { type MpegtsConfig, resolveMpegtsConfig } from './players/mpegtsConfig';

/** The kinds of requests that are made besides the one for the stream itself. */
export type PlaybackResourceKind =
  'metadata-probe' | 'container-subtitle-probe' | 'subtitle-manifest' | 'subtitle-resource';

export interface HtmlPlaybackSettings {
  readonly id: string;
  readonly label: string;
  readonly enginePreference: 'native' | 'dash-player-first';
  readonly enableHlsPlayerFallback: boolean;
  /** True if the HLS player tries an HLS URL first, and not the video element itself. */
  readonly preferHlsPlayerForHls: boolean;
  readonly enableMpegTsFallback: boolean;
  /** True if a film is loaded once more after a media error, at the position where it stopped. */
  readonly enableErrorResumeReplay: boolean;
  /** True if each URL is also tried with http and https swapped. */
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
  /**
   * True if the video is unloaded while its file is searched for subtitles, because many accounts allow only
   * one connection.
   */
  readonly suspendMediaForContainerSubtitleProbe: boolean;
  readonly containerSubtitleProbeReleaseDelayMs: number;
  /**
   * Changes the URL of anything that is requested besides the stream. The stream's own URL is never changed.
   */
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
