/*
 * Plays a DASH stream from a lab server in a web view and checks the result that the page returns.
 */
import { fileURLToPath } from 'node:url';
import { startLab } from '@qelvo/lab';
import { expect, it, onTestFinished } from 'vitest';
import { runInWebView } from '../../../../../scripts/webView.mjs';

it('plays a DASH stream in a real page', async () => {
  const lab = await startLab({ items: 10 });
  // Registered before the page runs, so the lab is closed even if the test fails.
  onTestFinished(lab.close);
  const page = fileURLToPath(new URL('../testing/dash.page.ts', import.meta.url));
  expect(await runInWebView(page, `${lab.baseUrl}/dash/clip.mpd`)).toEqual({ width: 640, isFed: true });
});
