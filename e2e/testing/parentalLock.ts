import { createHash } from 'node:crypto';
import type { App } from './app';

/**
 * Turns the parental lock on with this PIN: writes the setting into the app's storage and reloads the page.
 */
export async function turnLockOn({ page }: App, pin: string) {
  const pinHash = `sha256:${createHash('sha256').update(pin).digest('hex')}`;
  await page.evaluate(
    (state) =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open('qelvo-storage');
        opening.onerror = reject;
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('key-value', 'readwrite');
          transaction.objectStore('key-value').put(state, 'qelvo:parental-control:v1');
          transaction.oncomplete = resolve;
          transaction.onabort = reject;
        };
      }),
    JSON.stringify({ enabled: true, pinHash }),
  );
  await page.reload();
}
