// @vitest-environment happy-dom

import type { DownloadTask } from '@qelvo/bridge';
import { type Asset, appLibraryDatabase as library, type Playlist } from '@qelvo/library';
import { type DesktopDownloadsClient, DesktopDownloadsProvider, setParentalControlPin } from '@qelvo/shell';
import { clickButton, render, settle, t, user, within } from '@qelvo/shell/testing';
import { expect, it, vi } from 'vitest';
import { DownloadsRoute } from './DownloadsRoute';

// Without `crypto`, the PIN is checked at once. With it, the check could take longer than `settle` waits.
vi.stubGlobal('crypto', {});

const [night, day] = ['night', 'day'].map(
  (id) => ({ id, referenceId: id, title: id, status: 'completed', mediaKind: 'movie' }) as DownloadTask,
) as [DownloadTask, DownloadTask];

/**
 * Both rows have buttons with the same names, so the search is limited to the row at `index`.
 */
async function clickInRow(name: string, index: number) {
  const row = document.querySelectorAll<HTMLElement>('.desktop-download-row').item(index);
  await user.click(within(row).getByRole('button', { name }));
  await settle();
}
/**
 * These positions match the order of `tasks` in the snapshot below.
 */
const [nightRow, dayRow] = [0, 1];

// Only `night` is locked, through its playlist. `day` has no record in the library, so it plays
// without a PIN, but its folder also holds `night` and therefore asks.
it('opens the file of a locked film, and the folder that holds it, only with the PIN', async () => {
  await library.playlists.upsert({ id: 'locked', isProtected: true } as Playlist);
  await library.assets.upsert({ id: 'night', playlistId: 'locked', type: 'movie' } as Asset);
  await setParentalControlPin('1234');

  // Collects what was really opened, in order. Played files add the bare id, and folders add
  // "folder of" and the id.
  const opened: string[] = [];
  const client: Partial<DesktopDownloadsClient> = {
    getSnapshot: async () => ({
      tasks: [night, day],
      settings: { folderName: '', isDefault: true },
      suspensionReason: null,
    }),
    subscribe: () => () => {},
    reveal: async (id) => {
      opened.push(`folder of ${id}`);
      return { ok: true, task: night };
    },
  };
  render(
    <DesktopDownloadsProvider
      client={client as DesktopDownloadsClient}
      onError={() => {}}
      onPlayTask={({ id }) => opened.push(id)}
    >
      <DownloadsRoute t={t} locale="en" />
    </DesktopDownloadsProvider>,
  );
  await settle();

  await clickInRow(t('desktop.download.action.play'), dayRow);
  await clickInRow(t('desktop.download.action.play'), nightRow);
  await clickButton(t('tv.browse.action.cancel'));
  // The cancelled PIN dialog for `night` must leave no entry here.
  expect(opened).toEqual(['day']);

  // The argument is evaluated with the real clock, so from here on `Date.now()` stands still one
  // second ahead.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000);
  await clickInRow(t('desktop.download.action.revealExplorer'), dayRow);
  // The click on the folder button has opened nothing yet, because the PIN is still to be entered.
  expect(opened).toEqual(['day']);
  for (const digit of '1234') await clickButton(digit);
  await clickButton(t('tv.browse.action.ok'));
  expect(opened).toEqual(['day', 'folder of day']);
});
