import { mkdirSync, renameSync } from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'rolldown';
import { inRoot } from './paths.mjs';

/**
 * Bundles a TypeScript module for Node or, with the platform "browser", for a page. Resolves to the path of
 * the result.
 */
export async function bundleScript(entry, { platform = 'node' } = {}) {
  const input = path.resolve(entry);
  const name = path
    .relative(inRoot('.'), input)
    .replace(/\.tsx?$/, '')
    .replaceAll(/\W+/g, '-');
  // The output lies inside the project, where Node finds the packages that aren't bundled.
  const output = inRoot('dist/scripts', `${name}.${platform}.mjs`);
  mkdirSync(path.dirname(output), { recursive: true });
  const temporary = `${output}.${process.pid}`;
  await build({
    input,
    platform,
    logLevel: 'warn',
    // Code of desktop/main imports `electron`. Here it gets the imitation that its unit tests use.
    resolve: { alias: { electron: inRoot('desktop/main/testing/electron.ts') } },
    output: { file: temporary, codeSplitting: false },
  });
  renameSync(temporary, output);
  return output;
}

/** Runs a TypeScript module in this process and resolves with its exports. */
export const importScript = async (entry) => import(pathToFileURL(await bundleScript(entry)).href);
