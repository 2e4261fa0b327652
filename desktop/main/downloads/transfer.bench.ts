import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { app } from '../testing/electron';
import { compareSpeeds, measureCurl, startLabProcess } from '../testing/transferSpeed';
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
      const downloadSpeed = async () => {
        const startedAt = performance.now();
        const item = { referenceId: 'a', providerId: 'p', mediaKind: 'movie', title: 'A', sourceUrl };
        const answer = await manager.enqueue(item);
        while (manager.getSnapshot().tasks[0]?.status !== 'completed') await delay(5);
        const seconds = (performance.now() - startedAt) / 1000;
        // The file is deleted at once, because data that still waits for the disk would slow down the next
        // measurement.
        if (answer.ok) await manager.deleteTask(answer.task.id);
        return size / 1024 ** 2 / seconds;
      };
      const file = join(app.getPath('temp'), '..', 'curl');
      const curlSpeed = () => measureCurl(sourceUrl, file).finally(() => rm(file));
      return await compareSpeeds(curlSpeed, downloadSpeed);
    } finally {
      await manager.stop();
      lab.close();
    }
  },
};
