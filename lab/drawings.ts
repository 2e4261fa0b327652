/*
 * Builds SVG pictures as strings: posters, scenes, portraits, logos and emblems. The exported
 * functions first make a canvas, which derives a palette and a source of repeatable numbers from
 * the bytes of a name. They then join fragments of markup, some of them from the motif functions,
 * and wrap them in one svg element. SVG paints in document order, so the order in which fragments
 * are joined decides what covers what.
 */
import { mix, pick } from './catalogue/pick.ts';

/**
 * In the landscapes "far" colours what lies behind and "near" what stands in front, including the
 * ground under a poster's title.
 */
interface Palette {
  readonly sky: string;
  readonly glow: string;
  readonly near: string;
  readonly far: string;
}

const palettes: readonly Palette[] = [
  { sky: '#17363a', glow: '#f3d9a0', near: '#0a1c20', far: '#2d5b55' },
  { sky: '#e0a04e', glow: '#fff1cf', near: '#4a180c', far: '#b5532a' },
  { sky: '#123b33', glow: '#ecbc5b', near: '#071a16', far: '#1f6150' },
  { sky: '#0d0b09', glow: '#e2632d', near: '#1f1510', far: '#5c2a17' },
  { sky: '#c9d6cf', glow: '#ffffff', near: '#1d3638', far: '#7fa09a' },
  { sky: '#2b1d12', glow: '#f1b544', near: '#130c07', far: '#6b4218' },
  { sky: '#0f4a55', glow: '#ffe3a6', near: '#082a31', far: '#1c7480' },
];
const ink = '#fff5e2';

/**
 * Equal keys give equal numbers, so a drawing needs different keys for features that should vary
 * independently.
 */
interface Canvas extends Palette {
  readonly width: number;
  readonly height: number;
  /** Returns a number from 0 to 1 that is always the same for the same picture and keys. */
  chance(...keys: readonly number[]): number;
}

function createCanvas(name: string, width: number, height: number): Canvas {
  const seed = mix(...Buffer.from(name));
  // The division gives a fraction below 1 as long as mix returns whole numbers from 0 to 2 ** 32 -
  // 1. An arrow function that closes over the seed needs no "this", so the motifs can destructure
  // it from the canvas.
  return { ...pick(palettes, seed), width, height, chance: (...keys) => mix(seed, ...keys) / 2 ** 32 };
}

/**
 * Inserts the content as it is, so callers must escape any text in it first.
 */
function svg({ width, height }: Canvas, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`;
}

/**
 * The picture depends on the name alone; another title changes only the lettering, which comes
 * last so that it lies over the motif.
 */
export function drawPoster(title: string, name: string): string {
  const canvas = createCanvas(name, 300, 450);
  // pick takes a whole number, so the fraction is scaled and floored: 0.5 becomes 150.
  const motif = pick([drawHills, drawRays, drawTown], Math.floor(canvas.chance(90) * 300));
  return svg(canvas, motif(canvas) + drawTitle(title, canvas));
}

export function drawScene(name: string): string {
  const canvas = createCanvas(name, 480, 270);
  return svg(canvas, canvas.chance(90) < 0.6 ? drawHills(canvas) : drawTown(canvas));
}

/**
 * The shapes are fixed for 180 by 240, and the name chooses only the palette, so there are at most
 * seven different portraits.
 */
export function drawPortrait(name: string): string {
  const canvas = createCanvas(name, 180, 240);
  const { far, glow, near, sky } = canvas;
  return svg(
    canvas,
    `<rect width="180" height="240" fill="${far}"/><circle cx="90" cy="96" r="74" fill="${sky}"/><path d="M18 240q4-78 72-78t72 78z" fill="${near}"/><circle cx="90" cy="104" r="40" fill="${glow}"/><path d="M48 100a42 44 0 0 1 84 0q-40-22-84 0z" fill="${near}"/>`,
  );
}

export function drawLogo(channel: string, name: string): string {
  const canvas = createCanvas(name, 240, 120);
  const { far, glow, near } = canvas;
  // Drops one ending and splits the rest: "Talva Sport HD" gives "Talva" for the large line and
  // "Sport" for the small one. A number stays, so "Talva Sport 2" has "Sport 2" below.
  const [first = '', ...rest] = channel.replace(/ (HD|FHD|4K|\+1)$/, '').split(' ');
  const signs = [
    `<circle cx="46" cy="60" r="30" fill="${glow}"/><path d="M16 62q15-14 30 0t30 0v6q-15 14-30 0t-30 0z" fill="${near}"/>`,
    `<rect x="16" y="30" width="60" height="60" rx="12" fill="${far}"/><circle cx="46" cy="60" r="15" fill="${glow}"/>`,
    `<path d="M46 28 78 90H14z" fill="${glow}"/><path d="M46 58 62 90H30z" fill="${near}"/>`,
    `<path d="M16 30h26v60H16zm34 0h26v26H50zm0 34h26v26H50z" fill="${glow}"/>`,
  ];
  // Up to six letters keep the full size of 30, and ten letters get 200 / 10 = 20. The lower bound
  // of 6 also prevents a division by zero for an empty name.
  const size = Math.min(30, 200 / Math.max(6, first.length));
  return svg(
    canvas,
    `${pick(signs, Math.floor(canvas.chance(1) * 400))}<g fill="${ink}" font-family="'Sofia Sans',Arial,sans-serif" font-weight="800"><text x="88" y="${rest.length ? 62 : 70}" font-size="${size}">${escapeXml(first)}</text><text x="88" y="84" font-size="16" font-weight="500">${escapeXml(rest.join(' '))}</text></g>`,
  );
}

/** Draws a logo without text, in any size. */
export function drawEmblem(name: string, width: number, height: number): string {
  const canvas = createCanvas(name, width, height);
  return svg(canvas, drawRays(canvas));
}

/** Draws a sun or moon over three ridges. */
function drawHills(canvas: Canvas): string {
  const { width, height, sky, glow, near, far, chance } = canvas;
  const radius = Math.min(width, height) * (0.1 + chance(3) * 0.12);
  // Shared by the disc and its paler halo, so that both have the same centre. It lies between 25%
  // and 75% of the width and 20% and 40% of the height.
  const sun = `cx="${width * (0.25 + chance(1) / 2)}" cy="${height * (0.2 + chance(2) / 5)}" fill="${glow}"`;
  // From back to front: each ridge starts lower than the one before and is more opaque, with 0.55,
  // 0.77 and 0.99.
  const ridges = [0.5, 0.6, 0.72].map((top, index) => {
    // Nine points make eight equal steps, so the outline reaches both edges. The polygon then
    // closes through the two bottom corners.
    const points = Array.from(
      { length: 9 },
      (_, step) => `${(width * step) / 8},${Math.round(height * (top + chance(index, step) / 9))}`,
    );
    return `<polygon points="0,${height} ${points.join(' ')} ${width},${height}" fill="${index === 2 ? near : far}" opacity="${0.55 + index * 0.22}"/>`;
  });
  return `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky}"/><stop offset="1" stop-color="${far}"/></linearGradient></defs><rect width="${width}" height="${height}" fill="url(#s)"/><circle ${sun} r="${radius * 1.7}" opacity=".16"/><circle ${sun} r="${radius}"/>${ridges.join('')}`;
}

/** Draws a disc with rays around it. */
function drawRays({ width, height, sky, glow, near, far, chance }: Canvas): string {
  const [x, y] = [width / 2, height * 0.38];
  const count = 10 + Math.floor(chance(1) * 10);
  const rays = Array.from({ length: count }, (_, index) => {
    const corner = (step: number) => {
      // The circle has twice as many sectors as rays, and each ray fills every second one. With 10
      // rays a sector is 18 degrees: the first ray spans 0 to 18 and the next 36 to 54.
      const angle = (Math.PI * (2 * index + step)) / count;
      return `${Math.round(x + Math.cos(angle) * height)},${Math.round(y + Math.sin(angle) * height)}`;
    };
    return `<polygon points="${x},${y} ${corner(0)} ${corner(1)}"/>`;
  });
  // The largest comes first, because each later ring is painted over the one before.
  const rings = [86, 58, 30].map(
    (radius, index) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${pick([near, glow, far], index)}"/>`,
  );
  return `<rect width="${width}" height="${height}" fill="${sky}"/><g fill="${far}">${rays.join('')}</g>${rings.join('')}<rect y="${height * 0.72}" width="${width}" height="${height * 0.28}" fill="${near}"/>`;
}

/** Draws houses at night, with light in some of the windows. */
function drawTown({ width, height, sky, glow, near, far, chance }: Canvas): string {
  const houses = Array.from({ length: 7 }, (_, house) => {
    const [x, size] = [(width / 7) * house, width / 7];
    const top = Math.round(height * (0.3 + chance(house, 1) * 0.3));
    // Twelve places in two columns and six rows: the lowest bit of the index chooses the column
    // and the rest the row. Index 5 is on the right in the third row, 14 + 2 * 24 = 62 below the
    // top of the wall.
    const windows = Array.from({ length: 12 }, (_, index) => {
      if (chance(house, index, 2) < 0.45) return '';
      const left = x + size * (index % 2 ? 0.58 : 0.18);
      return `<rect x="${left}" y="${top + 14 + (index >> 1) * 24}" width="${size * 0.24}" height="12"/>`;
    });
    return `<path d="M${x} ${height}V${top}l${size / 2}-${Math.round(size * 0.6)} ${size / 2} ${Math.round(size * 0.6)}V${height}z" fill="${house % 2 ? far : near}"/><g fill="${glow}">${windows.join('')}</g>`;
  });
  // The ground must come last, because windows can reach below its edge. On a poster 450 high, a
  // wall that starts at 270 has its last row at 404, while the ground begins at 333.
  return `<rect width="${width}" height="${height}" fill="${sky}"/><circle cx="${width * chance(5)}" cy="${height * 0.14}" r="${height * 0.06}" fill="${glow}"/>${houses.join('')}<rect y="${height * 0.74}" width="${width}" height="${height * 0.26}" fill="${near}"/>`;
}

function drawTitle(title: string, { width, height }: Canvas): string {
  const lines = breakLines(title, 16);
  // The longest line sets the size for all: 16 characters give 400 / 16 = 25, and 11 or fewer give
  // the limit of 34.
  const size = Math.min(34, 400 / Math.max(8, ...lines.map((line) => line.length)));
  const texts = lines.map((line, index) => {
    // Counts up from the bottom, so the last line stays 26 above the edge however many there are.
    // Three lines of size 25 on a poster stand at 364, 394 and 424.
    const y = height - 26 - (lines.length - 1 - index) * size * 1.2;
    return `<text x="${width / 2}" y="${y}" font-size="${size}">${escapeXml(line)}</text>`;
  });
  return `<g fill="${ink}" font-family="Georgia,'Noto Serif',serif" font-weight="700" text-anchor="middle">${texts.join('')}</g>`;
}

function breakLines(text: string, length: number): string[] {
  const lines: string[] = [];
  for (const word of text.split(' ').filter(Boolean)) {
    const last = lines.at(-1);
    // "Less than" leaves room for the space, so a joined line has at most `length` characters. A
    // longer word isn't split but gets a line of its own, and drawTitle then shrinks the letters.
    if (last !== undefined && last.length + word.length < length) lines[lines.length - 1] = `${last} ${word}`;
    else lines.push(word);
  }
  // Words beyond the fifth line are dropped.
  return lines.slice(0, 5);
}

/**
 * Replaces in one pass, so the "&" of an inserted reference isn't escaped again: "<" becomes
 * "&#60;".
 */
function escapeXml(text: string): string {
  return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}
