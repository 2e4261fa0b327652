import type { ContentType } from '@qelvo/library';
import type { ReactNode } from 'react';
import { TvIcon } from '../icons/TvIcon';
import { getSavedRouteAppRoute } from '../routing/routeLabels';
import { PlaylistSystemGlyph } from './PlaylistSystemGlyph';
import { type PlaylistIcon, resolveSystemPlaylistIconName } from './playlistIcons';

interface PlaylistPictureProps {
  readonly icon: PlaylistIcon;
  readonly type: ContentType;
  /** Shown for a playlist without a built-in icon, instead of the icon of its content type. */
  readonly children?: ReactNode;
}

export function PlaylistPicture({ icon, type, children }: PlaylistPictureProps) {
  const { iconUrl, isSystemIcon } = icon;
  if (!isSystemIcon || !iconUrl.trim()) return children || <TvIcon name={getSavedRouteAppRoute(type)} />;
  const name = resolveSystemPlaylistIconName(iconUrl);
  return name ? <TvIcon name={name} /> : <PlaylistSystemGlyph value={iconUrl} type={type} />;
}
