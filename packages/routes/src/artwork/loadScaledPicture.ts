import { warn } from '@qelvo/common';
import { fitProviderArtworkDimensions } from './canvasDrawing';

/** Answers once, with null for a failure, unless the returned stop is called first. */
export type LoadPicture = (url: string, answer: (picture: HTMLCanvasElement | null) => void) => () => void;

const largestPicture = { width: 512, height: 768 };

function scaleDown(image: HTMLImageElement): HTMLCanvasElement | null {
  const size = fitProviderArtworkDimensions(
    { width: image.naturalWidth || image.width, height: image.naturalHeight || image.height },
    largestPicture,
  );
  const canvas = Object.assign(document.createElement('canvas'), size);
  const context = canvas.getContext('2d');
  try {
    context?.drawImage(image, 0, 0, size.width, size.height);
  } catch (error) {
    warn('artwork', error);
    return null;
  }
  return context && canvas;
}

/** Loaded as a plain image, which needs no leave from the server: it is only drawn, never read. */
export const loadScaledPicture: LoadPicture = (url, answer) => {
  const image = new Image();
  const stop = () => {
    image.onload = null;
    image.onerror = null;
    // Ends a running download, and lets go of the full-size picture.
    image.removeAttribute('src');
  };
  const end = (picture: HTMLCanvasElement | null) => {
    stop();
    answer(picture);
  };
  image.onload = () => end(scaleDown(image));
  image.onerror = () => end(null);
  image.decoding = 'async';
  image.src = url;
  return stop;
};
