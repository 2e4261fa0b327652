import type { ContentType } from '@qelvo/library';
import { TvIcon } from '../icons/TvIcon';
import { resolvePlaylistSystemGlyph } from './playlistIcons';

const getFlagUrl = (code: string) =>
  new URL(`../../../../node_modules/flag-icons/flags/4x3/${code}.svg`, import.meta.url).href;

interface PlaylistSystemGlyphProps {
  /** The `iconUrl` of a built-in icon: a country code or an emoji. */
  readonly value: string;
  readonly type: ContentType;
}

export function PlaylistSystemGlyph({ value, type }: PlaylistSystemGlyphProps) {
  const glyph = resolvePlaylistSystemGlyph(value, type);
  if (!glyph) return value;
  return (
    <span className="app-shell__playlist-system-glyph">
      {glyph.kind === 'flag' ? (
        <img
          className="app-shell__playlist-system-glyph-flag"
          src={getFlagUrl(glyph.code)}
          alt=""
          loading="lazy"
        />
      ) : (
        <TvIcon name={glyph.picture} className="app-shell__playlist-system-glyph-media" />
      )}
    </span>
  );
}
