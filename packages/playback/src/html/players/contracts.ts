import type Hls from 'hls.js';
import type shaka from 'shaka-player';
import type { StreamRetryCandidate } from '../candidates';
import type { MediaErrorDetails } from '../element';

/** A player that feeds the element through media source extensions. `destroy` may return a promise. */
export type StreamingPlayer = { destroy(): unknown } & (
  | { readonly engine: 'hls-player'; readonly instance: Hls }
  | { readonly engine: 'dash-player'; readonly instance: shaka.Player }
  | { readonly engine: 'mpegts' }
);

export type PlaybackEngine = StreamingPlayer['engine'] | 'native';

export interface PlayerAttempt {
  readonly candidate: StreamRetryCandidate;
  /** The error after which this player is tried. It is only logged. */
  readonly mediaError: MediaErrorDetails;
  /** Called when the player has started but fails later. */
  onFailure(mediaError: MediaErrorDetails): void;
}
