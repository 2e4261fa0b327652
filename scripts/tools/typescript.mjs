import { mkdirSync, renameSync } from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'rolldown';
import { inRoot } from './paths.mjs';

/** Bundles a TypeScript module into one JavaScript file, and resolves to the path of that file. */
export async function bundleScript(entry, { platform = 'node' } = {}) {
  const input = path.resolve(entry);
  const name = path
    .relative(inRoot('.'), input)
    .replace(/\.tsx?$/, '')
    .replaceAll(/\W+/g, '-');
  // The file lies inside the project, so that Node finds node_modules for whatever the file loads at run
  // time.
  const output = inRoot('dist/scripts', `${name}.${platform}.mjs`);
  mkdirSync(path.dirname(output), { recursive: true });
  const temporary = `${output}.${process.pid}`;
  await build({
    input,
    platform,
    logLevel: 'warn',
    // These scripts run without Electron, so modules that import `electron` get the imitation for unit tests.
    resolve: { alias: { electron: inRoot('desktop/main/testing/electron.ts') } },
    output: { file: temporary, codeSplitting: false },
  });
  renameSync(temporary, output);
  return output;
}

/** Runs a TypeScript module in this process and resolves with its exports. */
export const importScript = async (entry) => import(pathToFileURL(await bundleScript(entry)).href);
