// The licences of everything that is delivered with the app: icons, flags, typeface and packages.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { inRoot } from './paths.mjs';

export const iconNotices = 'packages/shell/src/icons/NOTICES.txt';

const read = (...parts) => readFileSync(inRoot(...parts), 'utf8').trim();

function describePackage(folder, { version, license }) {
  const name = folder.split('node_modules/').at(-1);
  const texts = readdirSync(inRoot(folder))
    .filter((file) => /^(licen[cs]e|notice|copying)/i.test(file))
    .map((file) => read(folder, file));
  return [`${name} ${version} (${license})`, ...texts].join('\n\n');
}

/**
 * Writes the licences into the file `output`: those of the icons, and those of all packages under
 * "dependencies" with the packages that they need.
 */
export function writeNotices(output) {
  const packages = Object.entries(JSON.parse(read('package-lock.json')).packages)
    .filter(([folder]) => folder.startsWith('node_modules/'))
    .filter(([, { dev, devOptional, optional, link }]) => !(dev || devOptional || optional || link))
    .map(([folder, entry]) => describePackage(folder, entry));
  writeFileSync(output, `${[read(iconNotices), ...packages].join(`\n\n${'-'.repeat(80)}\n\n`)}\n`);
}
