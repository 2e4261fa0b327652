import { useEffect, useMemo } from 'react';
import type { Translate } from '../contracts';
import { consumeEvent, isBackKeyEvent } from '../keys';
import { resolveTrailerEmbedOrigin, resolveTrailerIframeUrl, resolveTrailerVideoId } from './trailerAddress';

interface TrailerOverlayRouteProps {
  readonly hash: string;
  readonly apiBaseUrl: string;
  readonly t: Translate;
  readonly onClose: () => void;
}

/** Plays a trailer above everything else. */
export function TrailerOverlayRoute({ hash, apiBaseUrl, t, onClose }: TrailerOverlayRouteProps) {
  const frameUrl = useMemo(() => {
    const videoId = resolveTrailerVideoId(hash);
    const origin = resolveTrailerEmbedOrigin(apiBaseUrl, window.location.origin);
    const bridge = window.qelvoDesktop;
    const proxyUrl = bridge && ((url: string) => bridge.proxyUrl(url));
    return videoId && origin && resolveTrailerIframeUrl(videoId, origin, proxyUrl);
  }, [hash, apiBaseUrl]);

  // Also without a picture: Back leads away from a trailer that can't be shown.
  useEffect(() => {
    const handleKey = (event: KeyboardEvent) => {
      if (!isBackKeyEvent(event.key, event.keyCode)) return;
      consumeEvent(event, true);
      onClose();
    };
    window.addEventListener('keydown', handleKey, true);
    return () => window.removeEventListener('keydown', handleKey, true);
  }, [onClose]);

  if (!frameUrl) return null;
  const closeLabel = t('tv.browse.detail.action.close');
  return (
    <div className="app-shell__trailer-overlay">
      {/* Once the frame has the focus no key comes here: this button is then the way out. */}
      <button
        type="button"
        className="app-shell__trailer-back"
        aria-label={closeLabel}
        title={closeLabel}
        onClick={() => onClose()}
      >
        ‹
      </button>
      <div className="app-shell__trailer-frame-wrap">
        <iframe
          className="app-shell__trailer-frame"
          src={frameUrl}
          title={t('tv.browse.detail.action.trailer')}
          allow="accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture"
          allowFullScreen
        />
      </div>
    </div>
  );
}
