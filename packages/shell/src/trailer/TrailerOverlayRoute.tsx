import type { Translator } from '@qelvo/i18n';
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import { shellClass } from '../contracts';
import { consumeModalKeyboardEvent, getKeyCode, isBackKeyEvent } from '../keys/keyMeanings';
import { useModalKeys } from '../modal/useModalKeys';
import { useLoaded } from '../useLoaded';
import { resolveTrailerEmbedOrigin, resolveTrailerIframeUrl, resolveTrailerVideoId } from './trailerAddress';

const pageTimeoutMs = 20_000;

interface TrailerOverlayRouteProps {
  readonly hash: string;
  /** The URL of the web service that has the trailer page, or an empty text if none is set up. */
  readonly apiBaseUrl: string;
  readonly t: Translator;
  readonly onClose: () => void;
}

/** Plays a trailer above everything else. */
export function TrailerOverlayRoute({ hash, apiBaseUrl, t, onClose }: TrailerOverlayRouteProps) {
  const videoId = resolveTrailerVideoId(hash);
  const frameUrl = useMemo(() => {
    const origin = apiBaseUrl && resolveTrailerEmbedOrigin(apiBaseUrl, window.location.origin);
    const bridge = window.qelvoDesktop;
    const proxyUrl = bridge && ((url: string) => bridge.proxyUrl(url));
    return videoId && origin && resolveTrailerIframeUrl(videoId, origin, proxyUrl);
  }, [videoId, apiBaseUrl]);

  // Listens even when nothing is drawn, so that Back also closes a trailer that can't be shown.
  useEffect(() => {
    function closeOnBack(event: KeyboardEvent) {
      if (!isBackKeyEvent(event.key, getKeyCode(event))) return;
      consumeModalKeyboardEvent(event, true);
      onClose();
    }
    window.addEventListener('keydown', closeOnBack, { capture: true });
    return () => window.removeEventListener('keydown', closeOnBack, { capture: true });
  }, [onClose]);

  if (!videoId) return null;
  return (
    <TrailerDialog t={t} onClose={onClose}>
      {frameUrl ? (
        <TrailerFrame url={frameUrl} t={t} />
      ) : (
        <p role="alert">{t('tv.shell.service.notSetUp')}</p>
      )}
    </TrailerDialog>
  );
}

/** An iframe doesn't report that its page has failed, so the page is also fetched here, as a check. */
function TrailerFrame({ url, t }: { readonly url: string; readonly t: Translator }) {
  const checkPage = useCallback(
    async (signal: AbortSignal) => {
      const response = await fetch(url, {
        signal: AbortSignal.any([signal, AbortSignal.timeout(pageTimeoutMs)]),
      });
      if (!response.ok) throw new Error(`Status ${response.status}`);
      await response.text();
    },
    [url],
  );
  if (useLoaded(checkPage, '[shell] trailer not loaded').status === 'failed') {
    return <p role="alert">{t('tv.shell.route.loadFailed')}</p>;
  }
  return (
    <div className="app-shell__trailer-frame-wrap">
      <iframe
        className="app-shell__trailer-frame"
        src={url}
        title={t('tv.browse.detail.action.trailer')}
        allow="accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture"
        allowFullScreen
      />
    </div>
  );
}

interface TrailerDialogProps extends Pick<TrailerOverlayRouteProps, 't' | 'onClose'> {
  readonly children: ReactNode;
}

/** The trailer is a dialog, so that the page beneath it gets no keys. */
function TrailerDialog({ t, onClose, children }: TrailerDialogProps) {
  const overlayRef = useRef<HTMLDivElement>(null);
  const backRef = useRef<HTMLButtonElement>(null);
  useModalKeys({
    containerRef: overlayRef,
    // The focus doesn't go to the button, because Enter and Space would then close the trailer.
    takeFocus: () => overlayRef.current?.focus(),
    onKeyDown(event, gate) {
      if (event.target === backRef.current) gate.onActivationKeyDown(event, onClose);
    },
  });

  const closeLabel = t('tv.browse.detail.action.close');
  return (
    <div ref={overlayRef} className={`${shellClass.modalOverlay} app-shell__trailer-overlay`} tabIndex={-1}>
      {/* The Back key doesn't reach this dialog while the iframe has the focus, but this button works
          then too. */}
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
      {children}
    </div>
  );
}
