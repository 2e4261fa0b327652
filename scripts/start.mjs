// npm start: installs whatever is missing, builds what has changed and starts the app. Everything after
// `--` goes to the app: `npm start -- --user-data-dir=/some/folder` keeps its data there.
import { fail, launch, prepareRuntime, say } from './tools/launch.mjs';

async function start() {
  const runtime = prepareRuntime();
  const { buildApp } = await import('./build.mjs');
  await buildApp(say);
  await launch(runtime, process.argv.slice(2));
}

start().catch(fail);
