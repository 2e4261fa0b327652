import type { ContentType } from '@qelvo/library';
import { type ReactNode, useState } from 'react';
import { resolveFallbackArtworkUrl } from './fallback';

interface ArtworkImageProps {
  /** A URL that `resolvePictureUrl` has accepted. */
  readonly url: string | null;
  readonly type: ContentType;
  /** Replaces the drawing that is otherwise shown for a missing picture. */
  readonly fallback?: ReactNode;
}

/** A picture. If there is none, or it can't be loaded, the drawing for `type` is shown instead. */
export function ArtworkImage({ url, type, fallback }: ArtworkImageProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  // The picture isn't draggable, so that dragging a card by its picture moves the card.
  if (!url || url === failedUrl) {
    return (
      fallback ?? (
        <img className="is-fallback" src={resolveFallbackArtworkUrl(type)} alt="" draggable={false} />
      )
    );
  }
  return (
    <img
      src={url}
      alt=""
      loading="lazy"
      decoding="async"
      draggable={false}
      onError={() => setFailedUrl(url)}
    />
  );
}
