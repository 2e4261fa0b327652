import { memo, useEffect, useState } from 'react';
import { scheduleArtworkRequest } from './requestQueue';

interface ScheduledArtworkImageProps {
  readonly url: string;
  readonly width: number;
  readonly height: number;
  readonly className?: string;
}

export const ScheduledArtworkImage = memo(function ScheduledArtworkImage(props: ScheduledArtworkImageProps) {
  const { url, ...box } = props;
  const [turn, setTurn] = useState<{ readonly url: string; finish(): void } | null>(null);

  useEffect(() => {
    const cancel = scheduleArtworkRequest((finish) => void setTurn({ url, finish }));
    return () => {
      cancel();
      setTurn(null);
    };
  }, [url]);

  if (turn?.url !== url) return null;
  // Don't add `loading="lazy"`: a lazy picture that isn't visible never loads, and would block the queue.
  return <img {...box} src={url} alt="" decoding="async" onLoad={turn.finish} onError={turn.finish} />;
});
