/*
 * Chooses the texts for a catalogue that failed to load and for the buttons that play a title or
 * list its episodes. The functions keep no state: the label functions get the translator from the
 * caller, and the error function returns only a key.
 */
import type { MessageKey, Translator } from '@qelvo/i18n';
import type { Asset, ContentType, SavedReference } from '@qelvo/library';
import { resolveFailureCauseKey } from '@qelvo/shell';
import { formatSeasonEpisodeLabel } from '../display/formatters';

/** Returns the key of the message for a catalogue that could not be read. */
export function getBrowseErrorMessageKey(error: unknown): MessageKey {
  return resolveFailureCauseKey(error) ?? 'tv.shell.route.loadFailed';
}

interface PlaybackActionLabelInput {
  readonly reference: SavedReference | null;
  readonly routeType: ContentType;
  readonly resumableEpisode: Asset | null;
  /** Used for an episode whose name doesn't contain its number. */
  readonly episodeNumber?: number;
  readonly t: Translator;
}

export function resolvePlaybackActionLabel(input: PlaybackActionLabelInput): string {
  const { reference, routeType, resumableEpisode, episodeNumber, t } = input;
  // A position of 0 counts as not begun, just like null or a missing reference.
  if (!reference?.playbackPosition) return t('tv.browse.action.startWatching');
  const label = t('tv.browse.action.continueWatching');
  return routeType === 'serie' && resumableEpisode
    ? `${label} ${formatSeasonEpisodeLabel(resumableEpisode, episodeNumber)}`
    : label;
}

export function resolveEpisodesLabel(t: Translator): string {
  const key = 'tv.browse.action.episodes';
  const label = t(key);
  // If the translator gives back an empty text or the key itself, the English word is shown
  // instead.
  return label && label !== key ? label : 'Episodes';
}
