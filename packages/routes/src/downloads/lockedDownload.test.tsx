// @vitest-environment happy-dom
import type { DownloadTask } from '@qelvo/bridge';
import { type Asset, appLibraryDatabase as library, type Playlist } from '@qelvo/library';
import { type DesktopDownloadsClient, DesktopDownloadsProvider, setParentalControlPin } from '@qelvo/shell';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { DownloadsRoute } from './DownloadsRoute';

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
// Digests are made on another thread; without them every answer comes before the next timer.
vi.stubGlobal('crypto', {});

const [night, day] = ['night', 'day'].map(
  (id) => ({ id, referenceId: id, title: id, status: 'completed', mediaKind: 'movie' }) as DownloadTask,
) as [DownloadTask, DownloadTask];

const settle = () => act(() => new Promise((resolve) => setTimeout(resolve)));
const click = async (label: string, row = document.body) => {
  const buttons = [...row.querySelectorAll('button')];
  act(() => buttons.find(({ title, textContent }) => (title || textContent) === label)?.click());
  await settle();
};

it('opens the file of a locked film only with the PIN', async () => {
  await library.playlists.upsert({ id: 'locked', isProtected: true } as Playlist);
  await library.assets.upsert({ id: 'night', playlistId: 'locked', type: 'movie' } as Asset);
  await setParentalControlPin('1234');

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
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  act(() =>
    root.render(
      <DesktopDownloadsProvider
        client={client as DesktopDownloadsClient}
        onError={() => {}}
        onPlayTask={({ id }) => opened.push(id)}
      >
        <DownloadsRoute t={(key) => key} locale="en" />
      </DesktopDownloadsProvider>,
    ),
  );
  await settle();
  const [nightRow, dayRow] = document.querySelectorAll<HTMLElement>('.desktop-download-row');

  await click('desktop.download.action.play', dayRow);
  await click('desktop.download.action.play', nightRow);
  await click('tv.browse.action.cancel');
  expect(opened).toEqual(['day']);

  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1000);
  await click('desktop.download.action.revealExplorer', nightRow);
  expect(opened).toEqual(['day']);
  for (const digit of '1234') await click(digit);
  await click('tv.browse.action.ok');
  expect(opened).toEqual(['day', 'folder of night']);
});
