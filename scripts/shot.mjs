// npm run shot -- '#/movies' movies.png
//   [--size 1440x900] [--keys "Down Down Enter"] [--wait 1000] [--items 2000]
//
// Takes a screenshot of the app at a route, here #/movies. More pairs of route and file may follow. The app
// shows the channels, films and series of an invented provider.
//   --size   the size of the app's window
//   --keys   keys to press before each screenshot
//   --wait   milliseconds that images and video get to load
//   --items  the number of channels, films and series together
import path from 'node:path';
import { parseArgs } from 'node:util';
import { tellFailuresBriefly } from './tools/failures.mjs';
import { callerFolder, inRoot } from './tools/paths.mjs';
import { setUp } from './tools/setup.mjs';

tellFailuresBriefly();
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    size: { type: 'string', default: '1440x900' },
    keys: { type: 'string', default: '' },
    wait: { type: 'string', default: '1000' },
    items: { type: 'string', default: '2000' },
  },
});
if (positionals.length === 0 || positionals.length % 2 === 1) {
  console.error("Please name a route and a file: npm run shot -- '#/movies' movies.png");
  process.exit(2);
}

setUp();
const { openApp } = await import('./drive.mjs');
const { importScript } = await import('./tools/typescript.mjs');
const { importProvider } = await import('./tools/provider.mjs');

const { startLab } = await importScript(inRoot('lab/index.ts'));
const lab = await startLab({ items: Number(values.items) });
const app = await openApp({ size: values.size, lab });
try {
  // If the import fails, a screenshot can still be useful.
  await importProvider(app, lab.panel).catch((error) => console.warn(`No provider: ${error.message}`));
  for (let index = 0; index < positionals.length; index += 2) {
    const [address, file] = positionals.slice(index);
    await app.goto(address);
    await app.press(values.keys);
    await app.page.waitForTimeout(Number(values.wait));
    await app.picture(path.resolve(callerFolder, file));
    console.log(file);
  }
} finally {
  await app.close();
  await lab.close();
}
process.exit();
