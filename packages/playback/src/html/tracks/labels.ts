import type { PlaybackTrack } from '../../contracts';
import { resolveLanguageDisplayName } from '../../languages';

const fallbackWords = { subtitle: 'Subtitle', audio: 'Audio', video: 'Video' };

export const numberTrack = (kind: PlaybackTrack['kind'], position: number) =>
  `${fallbackWords[kind]} ${position + 1}`;

/** The track's own label, or else its language, or else its number. */
export const resolveSubtitleLabel = (
  label: string | null | undefined,
  language: string | null,
  position: number,
) => label || resolveLanguageDisplayName(language) || numberTrack('subtitle', position);

export const readyTrack = { selectable: true, status: 'ready' } as const;
