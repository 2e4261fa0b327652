export interface Size {
  readonly width: number;
  readonly height: number;
}

const toPixels = (length: number) => Math.max(1, Math.floor(length) || 1);

/** Returns the picture's size, shrunk to fit the bounds if it is larger. The proportions stay the same. */
export function fitProviderArtworkDimensions(source: Size, bounds: Size): Size {
  const width = toPixels(source.width);
  const height = toPixels(source.height);
  const scale = Math.min(1, bounds.width / width, bounds.height / height);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

/** Returns the largest area in the middle of the source that has the target's proportions. */
export function calculateArtworkCoverCrop(source: Size, target: Size): Size & { x: number; y: number } {
  const ratio = target.width / target.height;
  const width = Math.min(source.width, source.height * ratio);
  const height = Math.min(source.height, source.width / ratio);
  return { x: (source.width - width) / 2, y: (source.height - height) / 2, width, height };
}

/** Resizes the target and fills it with the source. Returns false if the target has no drawing context. */
export function drawProviderArtworkCanvas(
  target: HTMLCanvasElement,
  source: HTMLCanvasElement,
  size: Size,
): boolean {
  const context = target.getContext('2d');
  if (!context) return false;
  target.width = toPixels(size.width);
  target.height = toPixels(size.height);
  const crop = calculateArtworkCoverCrop(source, target);
  context.drawImage(source, crop.x, crop.y, crop.width, crop.height, 0, 0, target.width, target.height);
  return true;
}

/** Frees the canvas's memory at once, without waiting for the garbage collector. */
export function releaseCanvas(canvas: HTMLCanvasElement) {
  canvas.width = 0;
  canvas.height = 0;
}
