import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Answer, typed } from './answer.ts';
import { type Catalogue, nameOfArt } from './catalogue/catalogue.ts';
import { mix, pick } from './catalogue/pick.ts';

type Palette = readonly [sky: string, glow: string, near: string, far: string, ink: string];

const palettes: readonly Palette[] = [
  ['#17363a', '#f3d9a0', '#0a1c20', '#2d5b55', '#f6f0e5'],
  ['#e0a04e', '#fff1cf', '#5a1f10', '#b5532a', '#fff5e2'],
  ['#123b33', '#ecbc5b', '#071a16', '#1f6150', '#f2e6c8'],
  ['#0d0b09', '#e2632d', '#1f1510', '#5c2a17', '#ffd7a1'],
  ['#c9d6cf', '#ffffff', '#29474a', '#7fa09a', '#12262a'],
  ['#2b1d12', '#f1b544', '#130c07', '#6b4218', '#fbe9c4'],
  ['#0f4a55', '#ffe3a6', '#082a31', '#1c7480', '#f7efdc'],
];

/**
 * "/art/posters/x.svg", "/art/logos/x.svg" and "/art/scenes/x.svg": from the folder that QELVO_LAB_ART names
 * when it has the picture, else drawn here.
 */
export async function answerArt(catalogue: Catalogue, kind: string, file: string): Promise<Answer> {
  const folder = process.env.QELVO_LAB_ART;
  const isPlainName = /^[\w-]+\.svg$/.test(file) && /^[\w-]+$/.test(kind);
  const found =
    folder && isPlainName ? await readFile(join(folder, kind, file)).catch(() => undefined) : undefined;
  return typed('image/svg+xml', found ?? draw(kind, file, nameOfArt(catalogue, file.replace('.svg', ''))));
}

function draw(kind: string, file: string, name: string): string {
  const seed = mix(...Buffer.from(file));
  if (kind === 'logos') return drawLogo(name, seed);
  return kind === 'posters' ? drawScene(300, 450, name, seed) : drawScene(480, 270, '', seed);
}

/** A sun or moon over three ridges, with the title below. */
function drawScene(width: number, height: number, title: string, seed: number): string {
  const [sky, glow, near, far, ink] = pick(palettes, seed);
  const sunX = width * (0.25 + (mix(seed, 1) % 50) / 100);
  const sunY = height * (0.2 + (mix(seed, 2) % 20) / 100);
  const radius = Math.min(width, height) * (0.1 + (mix(seed, 3) % 12) / 100);
  const ridges = [0.5, 0.6, 0.72].map((top, index) => {
    const points = Array.from({ length: 9 }, (_, step) => {
      const y = height * (top + (mix(seed, index, step) % 100) / 900);
      return `${((width * step) / 8).toFixed(0)},${y.toFixed(0)}`;
    });
    const colour = index === 2 ? near : far;
    return `<polygon points="0,${height} ${points.join(' ')} ${width},${height}" fill="${colour}" opacity="${0.55 + index * 0.22}"/>`;
  });
  const lines = breakLines(title, 16);
  const size = Math.min(34, 400 / Math.max(8, ...lines.map((line) => line.length)));
  const text = lines.map(
    (line, index) =>
      `<text x="${width / 2}" y="${height - 26 - (lines.length - 1 - index) * size * 1.2}" font-size="${size}">${escapeXml(line)}</text>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">
<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${far}"/></linearGradient></defs>
<rect width="${width}" height="${height}" fill="url(#s)"/>
<circle cx="${sunX}" cy="${sunY}" r="${radius * 1.7}" fill="${glow}" opacity=".16"/><circle cx="${sunX}" cy="${sunY}" r="${radius}" fill="${glow}"/>
${ridges.join('')}<g fill="${ink}" font-family="Georgia,'Noto Serif',serif" font-weight="700" text-anchor="middle">${text.join('')}</g></svg>`;
}

function drawLogo(name: string, seed: number): string {
  const [, glow, near, far] = pick(palettes, seed);
  const [first = '', ...rest] = name.replace(/ (HD|FHD|4K|\+1)$/, '').split(' ');
  const shapes = [
    `<circle cx="46" cy="60" r="30" fill="${glow}"/><path d="M16 62q15-14 30 0t30 0v6q-15 14-30 0t-30 0z" fill="${near}"/>`,
    `<rect x="16" y="30" width="60" height="60" rx="12" fill="${far}"/><circle cx="46" cy="60" r="15" fill="${glow}"/>`,
    `<path d="M46 28 78 90H14z" fill="${glow}"/><path d="M46 58 62 90H30z" fill="${near}"/>`,
  ];
  const size = Math.min(30, 200 / Math.max(6, first.length));
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 120" width="240" height="120">${pick(shapes, mix(seed, 9))}
<g fill="#fff5e2" font-family="'Sofia Sans',Arial,sans-serif" font-weight="800"><text x="88" y="${rest.length ? 62 : 70}" font-size="${size}">${escapeXml(first)}</text>
<text x="88" y="84" font-size="16" font-weight="500">${escapeXml(rest.join(' '))}</text></g></svg>`;
}

function breakLines(text: string, length: number): string[] {
  const lines: string[] = [];
  for (const word of text.split(' ').filter(Boolean)) {
    const last = lines.at(-1);
    if (last !== undefined && last.length + word.length < length) lines[lines.length - 1] = `${last} ${word}`;
    else lines.push(word);
  }
  return lines.slice(0, 5);
}

function escapeXml(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}
