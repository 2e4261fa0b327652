// npm run dev: starts the app together with the lab, an invented provider. A change to the interface shows at
// once; after a change to desktop/main, start the command again. The options are those of `npm run lab`. The
// app keeps its data in dist/devProfile.
import { fail, launch, prepareRuntime, say } from './tools/launch.mjs';
import { inRoot, labBuild } from './tools/paths.mjs';
import { pointedAtLab } from './tools/settings.mjs';
import { installSystemPackages } from './tools/setup.mjs';

/**
 * Hot reload needs a script inside the page and a WebSocket. The page's content policy forbids both, so this
 * allows them.
 */
const allowHotReload = {
  name: 'allow-hot-reload',
  transformIndexHtml: (html) =>
    html.replace("script-src 'self'", "$& 'unsafe-inline'").replace('connect-src', '$& ws:'),
};

async function serveInterface(labUrl) {
  const { createServer } = await import('vite');
  const server = await createServer({
    configFile: inRoot('vite.config.ts'),
    root: inRoot('desktop/renderer'),
    clearScreen: false,
    plugins: [allowHotReload],
    server: { host: '127.0.0.1' },
    ...pointedAtLab(labUrl),
  });
  await server.listen();
  return server.resolvedUrls.local[0];
}

async function develop() {
  const runtime = prepareRuntime(labBuild);
  installSystemPackages(['lab']);
  const { buildLabHost } = await import('./build.mjs');
  const { importScript } = await import('./tools/typescript.mjs');
  await buildLabHost(say);
  const { lab } = await importScript(inRoot('lab/main.ts'));
  const pageUrl = await serveInterface(lab.baseUrl);
  say(`The interface comes from ${pageUrl}`);
  await launch(runtime, [`--user-data-dir=${inRoot('dist/devProfile')}`], { QELVO_DEV_SERVER_URL: pageUrl });
}

develop().catch(fail);
