import { type ContentType, resolvePictureUrl } from '@qelvo/library';
import { TvIcon } from '../icons/TvIcon';
import { PlaylistSystemGlyph } from './PlaylistSystemGlyph';
import type { PlaylistIcon } from './playlistIcons';

const typeIcons = { live: 'live', movie: 'movies', serie: 'series' } as const;

/** A playlist's icon, or the icon of its content type if it has none. */
export function PlaylistPicture({ icon, type }: { readonly icon: PlaylistIcon; readonly type: ContentType }) {
  const { iconUrl, isSystemIcon } = icon;
  if (!iconUrl || !isSystemIcon) {
    const pictureUrl = resolvePictureUrl(iconUrl);
    return pictureUrl ? <img src={pictureUrl} alt="" /> : <TvIcon name={typeIcons[type]} />;
  }
  const name = Object.values(typeIcons).find((known) => known === iconUrl);
  return name ? <TvIcon name={name} /> : <PlaylistSystemGlyph value={iconUrl} type={type} />;
}
