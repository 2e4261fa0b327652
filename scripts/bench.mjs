// npm run bench [WORD]: runs each *.bench.ts, or those with the word in their path, one after the other.
//
// A bench is a module that exports what it measures:
//   export default { name: 'Search in 100,000 channels', run: async () => ({ ms: 12, memory: '40 MB' }) };
// What `run` returns is printed beside the name: an object, or a list of objects as a table. A module without
// a default export prints its results itself. A bench that needs a browser page calls `runInWebView` of
// scripts/webView.mjs.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { inRoot } from './tools/paths.mjs';
import { setUp } from './tools/setup.mjs';

const { values, positionals } = parseArgs({ options: { file: { type: 'string' } }, allowPositionals: true });

async function runBench(file) {
  const { importScript } = await import('./tools/typescript.mjs');
  const { default: bench } = await importScript(inRoot(file));
  if (!bench) return;
  const result = await bench.run();
  console.log(bench.name);
  if (Array.isArray(result)) console.table(result);
  else for (const [label, value] of Object.entries(result ?? {})) console.log(`  ${label}: ${value}`);
}

function runBenches(word = '') {
  setUp();
  const files = ['packages', 'desktop', 'lab', 'e2e']
    .flatMap((folder) =>
      readdirSync(inRoot(folder), { recursive: true }).map((name) => path.join(folder, name)),
    )
    .filter(
      (file) =>
        file.endsWith('.bench.ts') &&
        file.toLowerCase().includes(word.toLowerCase()) &&
        !file.includes('node_modules'),
    );

  if (files.length === 0) console.error(`No bench has "${word}" in its path.`);
  // Each bench runs in a process of its own. Otherwise a bench could use memory that an earlier one has
  // freed, and would seem to need none.
  for (const file of files) {
    const command = [inRoot('scripts/bench.mjs'), '--file', file];
    if (spawnSync(process.execPath, command, { stdio: 'inherit' }).status !== 0) process.exitCode = 1;
  }
}

if (values.file) await runBench(values.file);
else runBenches(positionals[0]);
process.exit();
