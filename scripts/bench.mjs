// npm run bench [WORD]: runs each *.bench.ts, or those with the word in their path, one after the other.
//
// A bench is a module that exports what it measures:
//   export default { name: 'Search in 100,000 channels', run: async () => ({ ms: 12, memory: '40 MB' }) };
// What `run` returns is printed beside the name: a record, or a list of records as a table. A module without a
// default export prints for itself. What needs a real page calls `runInWebView` of scripts/webView.mjs.
import { readdirSync } from 'node:fs';
import path from 'node:path';
import { inRoot } from './tools/paths.mjs';
import { setUp } from './tools/setup.mjs';

setUp();
const { importScript } = await import('./tools/typescript.mjs');
const word = process.argv[2] ?? '';

const files = ['packages', 'desktop', 'lab']
  .flatMap((folder) =>
    readdirSync(inRoot(folder), { recursive: true }).map((name) => path.join(folder, name)),
  )
  .filter((file) => file.endsWith('.bench.ts') && file.includes(word) && !file.includes('node_modules'));

if (files.length === 0) console.error(`No bench has "${word}" in its path.`);
for (const file of files) {
  const { default: bench } = await importScript(inRoot(file));
  if (!bench) continue;
  const result = await bench.run();
  console.log(bench.name);
  if (Array.isArray(result)) console.table(result);
  else for (const [label, value] of Object.entries(result ?? {})) console.log(`  ${label}: ${value}`);
}
process.exit();
