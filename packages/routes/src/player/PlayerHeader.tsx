import type { PlaybackSession } from '@qelvo/playback';
import type { ReactNode } from 'react';

interface PlayerHeaderProps {
  readonly session: PlaybackSession;
  readonly isVisible: boolean;
  /** Further lines below the title. */
  readonly children?: ReactNode;
}

const normalizePlaybackLabel = (label: string) => label.trim().toLowerCase();

/** The line below the title; an episode often repeats its title there. */
function resolveContextLine({ isLive, routeType, title, subtitle }: PlaybackSession) {
  const line = subtitle?.trim();
  if (!line || isLive) return null;
  const isRepeated = routeType === 'serie' && normalizePlaybackLabel(line) === normalizePlaybackLabel(title);
  return isRepeated ? null : line;
}

/** What plays, beside its picture. */
export function PlayerHeader({ session, isVisible, children }: PlayerHeaderProps) {
  const { title, imageUrl, isLive } = session;
  const contextLine = resolveContextLine(session);
  const classes = [
    'app-playback__meta',
    !isLive && 'app-playback__meta--on-demand',
    !isVisible && 'app-playback__meta--hidden',
  ];
  const isPicture = imageUrl && !isLive;
  return (
    <header className={classes.filter(Boolean).join(' ')}>
      <div className={`app-playback__poster${isPicture ? ' app-playback__poster--picture' : ''}`}>
        {imageUrl ? <img src={imageUrl} alt="" /> : title.trim().charAt(0).toUpperCase() || '?'}
      </div>
      <div>
        <h1 className="app-playback__title">{title}</h1>
        {contextLine && <p className="app-playback__context">{contextLine}</p>}
        {children}
      </div>
    </header>
  );
}
