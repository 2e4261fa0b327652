import type { PlaybackTrack } from '../../contracts';
import { resolveLanguageDisplayName } from '../../languages';

const fallbackWords = { subtitle: 'Subtitle', audio: 'Audio', video: 'Video' };

export const numberTrack = (kind: PlaybackTrack['kind'], position: number) =>
  `${fallbackWords[kind]} ${position + 1}`;

/** Returns the track's own label. Without one, returns the track's language, or else its number. */
export const resolveSubtitleLabel = (
  label: string | null | undefined,
  language: string | null,
  position: number,
) => label || resolveLanguageDisplayName(language) || numberTrack('subtitle', position);

export const readyTrack = { selectable: true, status: 'ready' } as const;
