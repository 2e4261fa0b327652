import { createHash } from 'node:crypto';
import { readdirSync, statSync } from 'node:fs';
import path from 'node:path';
import { root } from './paths.mjs';

const skippedFolders = new Set(['node_modules', 'build', 'dist']);

function* files(entry) {
  const stats = statSync(entry, { throwIfNoEntry: false });
  if (!stats) return;
  if (!stats.isDirectory()) {
    if (!/\.(test|bench)\.tsx?$/.test(entry)) yield `${entry} ${stats.size} ${stats.mtimeMs}`;
    return;
  }
  for (const name of readdirSync(entry).sort()) {
    if (!skippedFolders.has(name)) yield* files(path.join(entry, name));
  }
}

/**
 * Returns a text that changes whenever `text` or a file in `places` does. Of the files, only names, sizes and
 * times are compared.
 */
export function fingerprint(places, text = '') {
  const hash = createHash('sha1').update(text);
  for (const place of places) for (const line of files(path.join(root, place))) hash.update(`${line}\n`);
  return hash.digest('hex');
}
