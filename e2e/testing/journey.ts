// A journey is a test that uses the real app with keys and clicks. Each one has its own lab, an invented
// provider:
//
//   test('a film plays', async ({ start }) => {
//     const app = await start({ provider: 'panel' });
//     await app.page.getByTitle('Movies').click();
//     await app.press('Right Enter');
//     await app.page.getByRole('button', { name: 'Play' }).waitFor();
//     await expect.poll(app.focused).toBe('Play');
//   });
//
// Wait for conditions (`waitFor`, `expect.poll`), never for a time. Any uncaught error of the page or the
// main process fails the journey, and a failed journey leaves a screenshot in dist/failures.
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { type Lab, startLab } from '@qelvo/lab';
import { test as base } from 'vitest';
import { type App, type AppOptions, launchApp } from './app';

export { expect } from 'vitest';
export type { App } from './app';

export interface StartOptions extends AppOptions {
  /** Imports a provider before the test begins: the lab's Xtream account ("panel") or its M3U list. */
  readonly provider?: 'panel' | 'playlist';
  /** The size of the lab's catalogue: channels, films and series together. */
  readonly items?: number;
  /** The lab of an app that is already running, so that both apps use the same one. */
  readonly lab?: Lab;
}

const defaultItems = 2000;
const failuresFolder = path.resolve(import.meta.dirname, '../../dist/failures');

async function keepPictures(apps: readonly App[], journeyName: string) {
  mkdirSync(failuresFolder, { recursive: true });
  for (const [index, app] of apps.entries()) {
    const file = path.join(
      failuresFolder,
      `${journeyName.replace(/\W+/g, '-').slice(0, 80)}-${index + 1}.png`,
    );
    await app.picture(file).then(
      () => console.error(`The app at the failure: ${file}`),
      (error: Error) => console.error(`No picture of the failure: ${error.message}`),
    );
  }
}

export const test = base.extend<{ start: (options?: StartOptions) => Promise<App> }>({
  async start({ task }, use) {
    const apps: App[] = [];
    const labs = new Set<Lab>();
    const errors: string[] = [];

    await use(async ({ provider, items = defaultItems, lab: sharedLab, ...options } = {}) => {
      const lab = sharedLab ?? (await startLab({ items }));
      labs.add(lab);
      const app = await launchApp(lab, options, errors);
      apps.push(app);
      await app.waitForShell();
      if (provider) await app.addProvider(provider);
      return app;
    });

    if (task.result?.state === 'fail' || errors.length > 0) await keepPictures(apps, task.name);
    await Promise.all(apps.map((app) => app.close()));
    await Promise.all([...labs].map((lab) => lab.close()));
    if (errors.length > 0) throw new Error(`Uncaught errors:\n${[...new Set(errors)].join('\n')}`);
  },
});
