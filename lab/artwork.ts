/*
 * Picks the picture for an artwork request: a 404 for one fixed name, even if the folder has such
 * a file, then the file on disk, and a drawing when none was read.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Answer, notFound, typed } from './answer.ts';
import { type Catalogue, nameOfArt } from './catalogue/catalogue.ts';
import { drawEmblem, drawLogo, drawPortrait, drawPoster, drawScene } from './drawings.ts';

/**
 * Answers "/art/posters/x.svg", "/art/logos/x.svg" and "/art/scenes/x.svg" with the picture from the folder
 * that QELVO_LAB_ART names, or else with a drawing.
 */
export async function answerArt(catalogue: Catalogue, kind: string, file: string): Promise<Answer> {
  if (file === 'gone.svg') return notFound();
  const folder = process.env.QELVO_LAB_ART;
  const isPlainName = /^[\w-]+\.svg$/.test(file) && /^[\w-]+$/.test(kind);
  // An unset folder, a name of another form and a failed read all give undefined, which leads to
  // the drawing below.
  const found =
    folder && isPlainName ? await readFile(join(folder, kind, file)).catch(() => undefined) : undefined;
  return typed('image/svg+xml', found ?? draw(kind, file, nameOfArt(catalogue, file.replace('.svg', ''))));
}

function draw(kind: string, file: string, name: string): string {
  // These two names are tested before the kind, so that a logo called `square` or `tall` keeps its
  // unusual shape.
  if (file === 'square.svg') return drawEmblem(file, 240, 240);
  if (file === 'tall.svg') return drawEmblem(file, 120, 360);
  if (kind === 'logos') return drawLogo(name, file);
  if (kind === 'posters') return drawPoster(name, file);
  return file.startsWith('cast') ? drawPortrait(file) : drawScene(file);
}
