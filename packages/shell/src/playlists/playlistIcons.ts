import type { MessageKey, Translator } from '@qelvo/i18n';
import type { ContentType, Playlist } from '@qelvo/library';
import type { IconName } from '../icons/shapes';
import { allCountryCodes } from './countryCodes';

export type PlaylistIcon = Pick<Playlist, 'iconUrl' | 'isSystemIcon'>;

/** A built-in icon that a person can choose for a playlist. */
export interface PlaylistIconOption extends PlaylistIcon {
  readonly label: string;
}

interface MediaIcon {
  /**
   * "movies", "series" or an emoji. An emoji is shown as `picture`, because not every desktop has coloured
   * emoji.
   */
  readonly iconUrl: string;
  readonly labelKey: MessageKey;
  readonly picture: IconName;
}

type EmojiName<Key = MessageKey> = Key extends `tv.browse.playlist.icon.emoji.${infer Name}` ? Name : never;

const emoji = (iconUrl: string, name: EmojiName, picture: IconName): MediaIcon => ({
  iconUrl,
  labelKey: `tv.browse.playlist.icon.emoji.${name}`,
  picture,
});

const mediaEmoji: readonly MediaIcon[] = [
  emoji('\u{1F3AC}', 'clapper', 'film-slate'),
  emoji('\u{1F37F}', 'popcorn', 'popcorn'),
  emoji('\u{1F39E}\u{FE0F}', 'filmFrames', 'film-strip'),
  emoji('\u{1F4FA}', 'television', 'television'),
  emoji('\u{1F3A5}', 'movieCamera', 'video-camera'),
  emoji('\u{1F4FD}\u{FE0F}', 'projector', 'projector'),
  emoji('\u{1F4FC}', 'vhs', 'cassette'),
  emoji('\u{1F31F}', 'glowingStar', 'star-four'),
  emoji('\u{2728}', 'sparkles', 'sparkle'),
  emoji('\u{1F525}', 'fire', 'fire'),
  emoji('\u{1F49C}', 'purpleHeart', 'heart'),
  emoji('\u{1F680}', 'rocket', 'rocket'),
  emoji('\u{1F579}\u{FE0F}', 'joystick', 'game-controller'),
  emoji('\u{1F39F}\u{FE0F}', 'tickets', 'ticket'),
  emoji('\u{1F526}', 'spotlight', 'flashlight'),
];
const picturesByEmoji = new Map(mediaEmoji.map(({ iconUrl, picture }) => [iconUrl, picture]));

const movieSeriesIcons: readonly MediaIcon[] = [
  { iconUrl: 'movies', labelKey: 'tv.browse.playlist.icon.movies', picture: 'movies' },
  { iconUrl: 'series', labelKey: 'tv.browse.playlist.icon.series', picture: 'series' },
  ...mediaEmoji,
];

function createFlagOptions(): PlaylistIconOption[] {
  const regionNames = new Intl.DisplayNames('en', { type: 'region', fallback: 'code' });
  const { compare } = new Intl.Collator();
  return allCountryCodes
    .map((code) => ({ label: regionNames.of(code) ?? code, iconUrl: code, isSystemIcon: true }))
    .sort((one, other) => compare(one.label, other.label));
}
let flagOptions: readonly PlaylistIconOption[] | undefined;

/** Returns the icons to choose from: flags for a playlist of channels, pictures for films and series. */
export function resolveIconOptions(type: ContentType, t: Translator): readonly PlaylistIconOption[] {
  if (type !== 'live') {
    return movieSeriesIcons.map(({ iconUrl, labelKey }) => ({
      label: t(labelKey),
      iconUrl,
      isSystemIcon: true,
    }));
  }
  flagOptions ??= createFlagOptions();
  return flagOptions;
}

const systemIconNames = ['live', 'movies', 'series'] as const;

/**
 * Returns the name of a playlist's built-in icon, which can be stored without its last "s". Returns null when
 * the value is itself the icon: a country code or an emoji.
 */
export function resolveSystemPlaylistIconName(value: string | null) {
  const text = value?.trim().toLowerCase();
  return systemIconNames.find((name) => name === text || name === `${text}s`) ?? null;
}

export type PlaylistGlyph =
  { readonly kind: 'flag'; readonly code: string } | { readonly kind: 'media'; readonly picture: IconName };

/** Returns the picture for a stored icon, or null when the icon can only be shown as text. */
export function resolvePlaylistSystemGlyph(value: string, type: ContentType): PlaylistGlyph | null {
  const text = value.trim();
  if (type === 'live' && /^[a-z]{2}$/i.test(text)) return { kind: 'flag', code: text.toLowerCase() };
  const picture = picturesByEmoji.get(text);
  return picture ? { kind: 'media', picture } : null;
}
