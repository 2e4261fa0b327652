import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { app } from '../testing/electron';
import { compareSpeeds, measureCurl, startLabProcess, watchMemory } from '../testing/transferSpeed';
import { DesktopDownloadManager } from './DesktopDownloadManager';

const size = 1024 ** 3;

export default {
  name: 'A download of a gigabyte, beside curl',
  async run() {
    const lab = await startLabProcess();
    const manager = new DesktopDownloadManager();
    try {
      await manager.initialize();
      const sourceUrl = `${lab.baseUrl}/bytes/${size}`;
      const reference = await measureCurl(sourceUrl, join(app.getPath('temp'), '..', 'curl'));
      const startedAt = performance.now();
      const { growth } = await watchMemory(async () => {
        await manager.enqueue({
          referenceId: 'a',
          providerId: 'p',
          mediaKind: 'movie',
          title: 'A',
          sourceUrl,
        });
        while (manager.getSnapshot().tasks[0]?.status !== 'completed') await delay(5);
      });
      const seconds = (performance.now() - startedAt) / 1000;
      return compareSpeeds(size / 1024 ** 2 / seconds, reference, growth);
    } finally {
      await manager.stop();
      lab.close();
    }
  },
};
