import type { PlaybackSession } from '@qelvo/playback';
import type { ReactNode } from 'react';
import { fadingClass } from './fadingClass';
import { PlayerPoster } from './PlayerPoster';

interface PlayerHeaderProps {
  readonly session: PlaybackSession;
  /** Shown for an episode that has no picture of its own. */
  readonly seriesImageUrl: string | null;
  readonly isVisible: boolean;
  /** More lines, shown below the title. */
  readonly children?: ReactNode;
}

const normalizePlaybackLabel = (label: string) => label.trim().toLowerCase();

/** The line below the title. Left out when it only repeats the title, as for many episodes. */
function resolveContextLine({ isLive, routeType, title, subtitle }: PlaybackSession) {
  const line = subtitle?.trim();
  if (!line || isLive) return null;
  const isRepeated = routeType === 'serie' && normalizePlaybackLabel(line) === normalizePlaybackLabel(title);
  return isRepeated ? null : line;
}

export function PlayerHeader({ session, seriesImageUrl, isVisible, children }: PlayerHeaderProps) {
  const { title, isLive } = session;
  const contextLine = resolveContextLine(session);
  return (
    <header
      className={`${isLive ? '' : 'app-playback__meta--on-demand '}${fadingClass('app-playback__meta', isVisible)}`}
    >
      <PlayerPoster title={title} imageUrl={session.imageUrl ?? seriesImageUrl} isLive={isLive} />
      <div>
        <h1 className="app-playback__title">{title}</h1>
        {contextLine && <p className="app-playback__context">{contextLine}</p>}
        {children}
      </div>
    </header>
  );
}
