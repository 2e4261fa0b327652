import { create } from 'qrcode';

/** The code as an SVG path, one unit a module, and the length of its side. Screens need no spare modules. */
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
