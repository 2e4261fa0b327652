import { warn } from '@qelvo/common';
import { fitProviderArtworkDimensions } from './canvasDrawing';

/**
 * Calls `answer` once, with null after a failure. The returned function stops the load, and `answer` isn't
 * called then.
 */
export type LoadPicture = (url: string, answer: (picture: HTMLCanvasElement | null) => void) => () => void;

const largestPicture = { width: 512, height: 768 };

function scaleDown(source: ImageBitmap | HTMLImageElement): HTMLCanvasElement | null {
  const size = fitProviderArtworkDimensions(source, largestPicture);
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d');
  try {
    context?.drawImage(source, 0, 0, size.width, size.height);
  } catch (error) {
    warn('[artwork] not drawn', error);
    return null;
  }
  return context && canvas;
}

/** Decodes the picture on another thread. An image element would block the page for tens of milliseconds. */
async function loadAsBitmap(url: string, signal: AbortSignal) {
  const response = await fetch(url, { signal });
  const file = await response.blob();
  if (!response.ok) return null;
  const bitmap = await createImageBitmap(file);
  const picture = signal.aborted ? null : scaleDown(bitmap);
  bitmap.close();
  return picture;
}

/** Unlike `loadAsBitmap`, also works for SVG files and for servers that send no CORS headers. */
const loadAsImage = (url: string, signal: AbortSignal) =>
  new Promise<HTMLCanvasElement | null>((resolve) => {
    if (signal.aborted) return resolve(null);
    const image = new Image();
    const end = (picture: HTMLCanvasElement | null) => {
      image.onload = null;
      image.onerror = null;
      // Ends a running download, and frees the memory of the full-size picture.
      image.removeAttribute('src');
      resolve(picture);
    };
    image.onload = () => end(scaleDown(image));
    image.onerror = () => end(null);
    signal.addEventListener('abort', () => end(null));
    image.src = url;
  });

export const loadScaledPicture: LoadPicture = (url, answer) => {
  const loading = new AbortController();
  const { signal } = loading;
  void loadAsBitmap(url, signal)
    .catch(() => loadAsImage(url, signal))
    .then((picture) => signal.aborted || answer(picture));
  return () => loading.abort();
};
