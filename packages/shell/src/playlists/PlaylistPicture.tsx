import type { ContentType } from '@qelvo/library';
import { TvIcon } from '../icons/TvIcon';
import { PlaylistSystemGlyph } from './PlaylistSystemGlyph';
import type { PlaylistIcon } from './playlistIcons';

const typeIcons = { live: 'live', movie: 'movies', serie: 'series' } as const;

/** A playlist's icon, whatever kind it is; without one, that of its type. */
export function PlaylistPicture({ icon, type }: { readonly icon: PlaylistIcon; readonly type: ContentType }) {
  const { iconUrl, isSystemIcon } = icon;
  if (!iconUrl) return <TvIcon name={typeIcons[type]} />;
  if (!isSystemIcon) return <img src={iconUrl} alt="" />;
  const name = Object.values(typeIcons).find((known) => known === iconUrl);
  return name ? <TvIcon name={name} /> : <PlaylistSystemGlyph value={iconUrl} type={type} />;
}
