import { memo, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { providerArtworkCanvasCache } from './canvasCache';
import { drawProviderArtworkCanvas, releaseCanvas } from './canvasDrawing';

interface ProviderArtworkCanvasProps {
  readonly url: string;
  readonly width: number;
  readonly height: number;
  readonly className?: string;
  /** Shown until the picture is drawn, and when the picture can't be loaded. */
  readonly fallback?: ReactNode;
  readonly onReadyStateChange?: (isReady: boolean) => void;
}

/** A provider's picture, cropped to the proportions of `width` and `height`. */
export const ProviderArtworkCanvas = memo(function ProviderArtworkCanvas(props: ProviderArtworkCanvasProps) {
  const { url, width, height, className, fallback, onReadyStateChange } = props;
  const [answer, setAnswer] = useState<{ url: string; picture: HTMLCanvasElement | null } | null>(null);
  const picture = answer?.url === url ? answer.picture : null;
  const canvasRef = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const unsubscribe = providerArtworkCanvasCache.subscribe(url, (picture) => setAnswer({ url, picture }));
    return () => {
      unsubscribe();
      setAnswer(null);
    };
  }, [url]);

  useLayoutEffect(() => {
    const canvas = canvasRef.current;
    if (!canvas || !picture) return;
    if (!drawProviderArtworkCanvas(canvas, picture, { width, height })) setAnswer(null);
    return () => releaseCanvas(canvas);
  }, [picture, width, height]);

  useLayoutEffect(() => onReadyStateChange?.(picture !== null), [picture, onReadyStateChange]);

  // biome-ignore lint/a11y/noAriaHiddenOnFocusable: a canvas takes no focus by itself
  return picture ? <canvas ref={canvasRef} className={className} aria-hidden="true" /> : fallback;
});
