// npm run lab: starts an invented provider on this machine, to try the app with. lab/main.ts lists the
// options.
import { tellFailuresBriefly } from './tools/failures.mjs';
import { inRoot } from './tools/paths.mjs';
import { setUp } from './tools/setup.mjs';

tellFailuresBriefly();
setUp(['lab']);
const { importScript } = await import('./tools/typescript.mjs');
await importScript(inRoot('lab/main.ts'));
