import { create } from 'qrcode';

/** How many bytes of text the largest QR code can hold. */
export const qrCodeCapacity = 2953;

/** The QR code as an SVG path with one unit per square. The lowest error correction is enough on a screen. */
export function drawQrCode(text: string) {
  const { modules } = create(text, { errorCorrectionLevel: 'L' });
  const { size } = modules;
  let path = '';
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      if (modules.get(row, column)) path += `M${column} ${row}h1v1h-1z`;
    }
  }
  return { path, size };
}
