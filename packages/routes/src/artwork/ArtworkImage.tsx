import type { ContentType } from '@qelvo/library';
import { type ReactNode, useState } from 'react';
import { resolveFallbackArtworkUrl } from './fallback';

interface ArtworkImageProps {
  /** A URL that `resolvePictureUrl` has accepted. */
  readonly url: string | null;
  readonly type: ContentType;
  /** Shown instead of the drawing for `type`. */
  readonly fallback?: ReactNode;
}

/** A plain picture, or the drawing of its type when there is none or it fails to load. */
export function ArtworkImage({ url, type, fallback }: ArtworkImageProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  // Not draggable: a drag that starts on a card's picture is to move the card.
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
