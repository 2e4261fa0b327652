import { resolvePictureUrl } from '@qelvo/library';
import { useState } from 'react';

interface PlayerPosterProps {
  readonly title: string;
  readonly imageUrl: string | null;
  readonly isLive: boolean;
}

/**
 * Shows the picture of the channel, film or series. If there is none, or it can't be loaded, shows the first
 * letter of `title`.
 */
export function PlayerPoster({ title, imageUrl, isLive }: PlayerPosterProps) {
  const [isWide, setWide] = useState(isLive);
  const [isMissing, setMissing] = useState(false);
  const pictureUrl = resolvePictureUrl(imageUrl);
  if (!pictureUrl || isMissing) {
    // Takes a whole character: many names begin with an emoji, which `title[0]` would cut in half.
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
