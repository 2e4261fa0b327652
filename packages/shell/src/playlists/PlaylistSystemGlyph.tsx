import 'flag-icons/css/flag-icons.min.css';
import type { ContentType } from '@qelvo/library';
import { TvIcon } from '../icons';
import { resolvePlaylistSystemGlyph } from './playlistIcons';

interface PlaylistSystemGlyphProps {
  /** The built-in icon as the playlist stores it. */
  readonly value: string;
  readonly type: ContentType;
}

export function PlaylistSystemGlyph({ value, type }: PlaylistSystemGlyphProps) {
  const glyph = resolvePlaylistSystemGlyph(value, type);
  if (!glyph) return value;
  return (
    <span className="app-shell__playlist-system-glyph">
      {glyph.kind === 'flag' ? (
        <span className={`app-shell__playlist-system-glyph-flag fi fi-${glyph.code}`} />
      ) : (
        <TvIcon name={glyph.picture} className="app-shell__playlist-system-glyph-media" />
      )}
    </span>
  );
}
