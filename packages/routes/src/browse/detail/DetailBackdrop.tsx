import type { CatalogItem } from '@qelvo/catalog';
import { useLoaded } from '@qelvo/shell';
import { type CSSProperties, useMemo, useState } from 'react';
import { resolveVodArtwork } from '../../artwork/choice';
import { ProviderArtworkCanvas } from '../../artwork/ProviderArtworkCanvas';
import { scheduleArtworkRequest } from '../../artwork/requestQueue';
import { scheduleAfterDetailPaint } from '../tmdb/afterPaint';

/** The URL comes from a provider. Unescaped, it could end the CSS string and add styles of its own. */
export const toCssUrl = (url: string) =>
  `url("${url.replace(/["\\\n\r\f]/g, (sign) => `\\${sign.charCodeAt(0).toString(16)} `)}")`;

/** Resolves with the URL when the browser has loaded the picture, and with null when that fails. */
async function lazyLoadBackdropImage(url: string, signal: AbortSignal): Promise<string | null> {
  await scheduleAfterDetailPaint();
  signal.throwIfAborted();
  return new Promise((resolve) => {
    const cancel = scheduleArtworkRequest((finish) => {
      const image = new Image();
      image.decoding = 'async';
      const endWith = (answer: string | null) => () => {
        finish();
        resolve(answer);
      };
      image.onload = endWith(url);
      image.onerror = endWith(null);
      image.src = url;
      return () => {
        image.onload = null;
        image.onerror = null;
        image.removeAttribute('src');
      };
    });
    signal.addEventListener('abort', cancel);
  });
}

/** The background picture of the detail page. It fades in when it has loaded. */
export function DetailBackdrop({ item }: { readonly item: CatalogItem }) {
  const { url, sourceType, width, height } = useMemo(
    () => resolveVodArtwork({ item, surface: 'detail' }),
    [item],
  );
  const isProviders = sourceType === 'provider';
  const load = useMemo(
    () => (url && !isProviders ? (signal: AbortSignal) => lazyLoadBackdropImage(url, signal) : null),
    [url, isProviders],
  );
  const loadedUrl = useLoaded(load).value;
  const [isCanvasReady, setCanvasReady] = useState(false);
  const isReady = isProviders ? isCanvasReady : Boolean(loadedUrl);
  const style = { '--tv-shell-dynamic-backdrop-image': loadedUrl ? toCssUrl(loadedUrl) : 'none' };

  return (
    <div
      className={`app-shell__vod-detail-backdrop${isReady ? ' app-shell__vod-detail-backdrop--ready' : ''}`}
      style={style as CSSProperties}
    >
      {url && isProviders && (
        <ProviderArtworkCanvas url={url} width={width} height={height} onReadyStateChange={setCanvasReady} />
      )}
    </div>
  );
}
