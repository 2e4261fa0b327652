import { resolvePictureUrl } from '@qelvo/library';
import { useState } from 'react';

interface PlayerPosterProps {
  readonly title: string;
  readonly imageUrl: string | null;
  readonly isLive: boolean;
}

/**
 * A film's poster stands upright. Logos lie on a plate, and so do the wide pictures of episodes and recordings.
 * Where there is no picture, or no longer, the title's first letter stands for it.
 */
export function PlayerPoster({ title, imageUrl, isLive }: PlayerPosterProps) {
  const [isWide, setWide] = useState(isLive);
  const [isMissing, setMissing] = useState(false);
  const pictureUrl = resolvePictureUrl(imageUrl);
  if (!pictureUrl || isMissing) {
    // A whole character: many channels begin with an emoji, and half of one is drawn as a box.
    const [initial = '?'] = title.trim();
    return <div className="app-playback__poster">{initial.toUpperCase()}</div>;
  }
  return (
    <div className={`app-playback__poster${isWide ? '' : ' app-playback__poster--picture'}`}>
      <img
        src={pictureUrl}
        alt=""
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          setWide(isLive || naturalWidth > naturalHeight)
        }
        onError={() => setMissing(true)}
      />
    </div>
  );
}
