// npm run lab: a provider on this machine to try the app with. lab/main.ts tells its options.
import { tellFailuresBriefly } from './tools/failures.mjs';
import { inRoot } from './tools/paths.mjs';
import { setUp } from './tools/setup.mjs';

tellFailuresBriefly();
setUp(['lab']);
const { importScript } = await import('./tools/typescript.mjs');
await importScript(inRoot('lab/main.ts'));
