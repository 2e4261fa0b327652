import type { Translator } from '@qelvo/i18n';
import { useMemo, useRef } from 'react';
import { shellClass } from '../contracts';
import { consumeModalKeyboardEvent, getKeyCode, isBackKeyEvent } from '../keys/keyMeanings';
import { useModalKeys } from '../modal/useModalKeys';
import { resolveTrailerEmbedOrigin, resolveTrailerIframeUrl, resolveTrailerVideoId } from './trailerAddress';

interface TrailerOverlayRouteProps {
  readonly hash: string;
  readonly apiBaseUrl: string;
  readonly t: Translator;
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

  const overlayRef = useRef<HTMLDivElement>(null);
  const backRef = useRef<HTMLButtonElement>(null);
  // Also without a picture: Back leads away from a trailer that can't be shown.
  useModalKeys({
    containerRef: overlayRef,
    takeFocus: () => backRef.current?.focus(),
    onKeyDown(event, gate) {
      if (isBackKeyEvent(event.key, getKeyCode(event))) {
        consumeModalKeyboardEvent(event, true);
        onClose();
      } else gate.onActivationKeyDown(event, () => backRef.current?.click());
    },
  });

  if (!frameUrl) return null;
  const closeLabel = t('tv.browse.detail.action.close');
  return (
    // As a dialog, so that the keys of the page beneath it stand still.
    <div ref={overlayRef} className={`${shellClass.modalOverlay} app-shell__trailer-overlay`}>
      {/* Once the frame has the focus no key comes here: this button is then the way out. */}
      <button
        ref={backRef}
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
