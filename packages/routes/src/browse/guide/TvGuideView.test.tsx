// @vitest-environment happy-dom
import type { DesktopBridge } from '@qelvo/bridge';
import { appLibraryDatabase } from '@qelvo/library';
import { createAsset, createPlaylist } from '@qelvo/library/testing';
import { createDesktopPlaybackAdapter, type PlaybackMountInput } from '@qelvo/playback';
import { act, fireEvent, screen } from '@qelvo/shell/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { TvGuideView } from './TvGuideView';
import { startGuide } from './testing/startGuide';

/**
 * Vitest moves `vi.mock` calls above the imports, so the arrays that their factories use must be
 * created with `vi.hoisted`.
 */
const seen = vi.hoisted(() => ({ streams: [] as string[], drawnChannels: [] as string[] }));

vi.mock('./preview/adapter', () => ({
  createDesktopEpgPreviewPlaybackAdapter: () => ({
    mount: ({ session }: PlaybackMountInput) => seen.streams.push(session.id),
    // Repeated unmounts add a single 'end', so `streams` reads as a sequence of previews and the
    // stops between them.
    unmount: () => seen.streams.at(-1) !== 'end' && seen.streams.push('end'),
  }),
}));

// Each render of a channel's row also renders its logo, so `drawnChannels` tells which rows were rendered.
vi.mock('../../cards/ChannelLogo', () => ({
  // `void` makes the component return undefined, so it draws nothing and only records the
  // channel's id.
  ChannelLogo: ({ channel }: { channel: { id: string } }) => void seen.drawnChannels.push(channel.id),
}));

// Only `streams` is emptied here. A test that reads `drawnChannels` must empty it itself, just
// before the step it measures.
beforeEach(() => {
  seen.streams.length = 0;
});

async function drawGuide(lockedId?: string) {
  const guide = await startGuide(4, lockedId);
  // The guide's state has a playlist only in this mode, so the mode is set and settled before the
  // view is drawn.
  guide.setInput({ isFullEpgMode: true });
  await guide.settle();
  guide.draw(<TvGuideView />);
  await guide.settle();
  async function press(key: string) {
    fireEvent.keyDown(document.activeElement ?? document.body, { key });
    // The preview starts after the parental lock has been checked, and after a delay of its own.
    await guide.settle();
    await guide.wait(300);
  }
  return { ...guide, press };
}

/**
 * The title in the focused cell, or undefined if the focused element contains no `strong`.
 */
const focused = () => document.activeElement?.querySelector('strong')?.textContent;

it('opens on what the first channel shows now, whichever answers first; an answer draws one row', async () => {
  const { answer } = await drawGuide();
  // The second row is answered first on purpose: the focus must still end on the first row.
  await answer('a2');
  await answer('a1');
  expect(focused()).toBe('a1 at 10');
  seen.drawnChannels.length = 0;
  await answer('a3');
  // A set, because the row may render more than once. What counts is that no other row does.
  expect(new Set(seen.drawnChannels)).toEqual(new Set(['a3']));
});

it('keeps the place when an import ends and the lists are read again', async () => {
  const { answer, press, browse, settle } = await drawGuide();
  await answer('a1');
  await answer('a2');
  await press('ArrowDown');
  // The playlist's id stays the same, so `sourceKey` does too and the view isn't mounted anew. The
  // selected row survives.
  act(() => browse.playlists.reload());
  await settle();
  expect(focused()).toBe('a2 at 10');
});

it('keeps the focus in a row whose programmes arrive late', async () => {
  const { answer, press } = await drawGuide();
  await answer('a1');
  await press('ArrowDown');
  // The row has no programmes yet, but it still has a cell that can hold the focus.
  expect(focused()).toBe('No guide available.');
  await answer('a2');
  expect(focused()).toBe('a2 at 10');
});

it('plays a past programme from the archive, and any other live', async () => {
  const { answer, shell, settle } = await drawGuide();
  await answer('a1');
  // The programme at 9 has ended and goes to the archive. The one at 11 hasn't started, so its
  // channel is played live. Each click must settle, since a click during a starting playback is
  // ignored.
  for (const title of ['a1 at 9', 'a1 at 11']) {
    fireEvent.click(screen.getByText(title));
    await settle();
  }
  expect(shell.onPlayReference.mock.calls.map(([{ playbackUrl }]) => playbackUrl?.split('/')[3])).toEqual([
    'timeshift',
    'live',
  ]);
});

it('previews no channel whose lock only the library knows, as that of a copy', async () => {
  await appLibraryDatabase.playlists.upsert(createPlaylist({ id: 'source', isProtected: true }));
  await appLibraryDatabase.assets.upsert(createAsset({ id: 'a2', sourcePlaylistId: 'source' }));
  onTestFinished(() => appLibraryDatabase.importSnapshot(null));
  // No locked id is passed, so the lock of a2 can be found only through its source playlist in the
  // library.
  const { press, wait } = await drawGuide();
  await wait(300);
  for (const key of ['ArrowDown', 'ArrowDown']) await press(key);
  // a1 stops on the move to a2, a2 adds nothing as it is locked, and a3 starts on the next move.
  expect(seen.streams).toEqual(['a1', 'end', 'a3']);
});

it('previews no locked channel, and nothing from the moment a playback is asked for', async () => {
  const { press, wait, shell, setInput } = await drawGuide('a2');
  // The check runs at the moment the player is asked to open, which proves that the preview had
  // stopped before and not just soon after.
  shell.onPlayReference.mockImplementation(({ id }) => {
    expect(seen.streams.at(-1)).toBe('end');
    setInput({ activePlaybackReferenceId: id });
  });
  await wait(300);
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await press(key);
  expect(seen.streams).toEqual(['a1', 'end', 'a3', 'end']);
  // A failed check inside the mock makes the call throw, and the code that called it might swallow
  // that. This line fails if no call returned normally.
  expect(shell.onPlayReference).toHaveReturned();

  act(() => setInput({ activePlaybackReferenceId: null }));
  await wait(300);
  expect(seen.streams.at(-1)).toBe('a3');
});

it('previews nothing until the player has closed', async () => {
  let markClosed = () => {};
  // Keeps the closing of the player pending until the test calls `markClosed`.
  const closed = new Promise<{ ok: true }>((resolve) => {
    markClosed = () => resolve({ ok: true });
  });
  const bridge = {
    onMpvEvent: () => () => {},
    mpvSetSurface: async () => ({ ok: true }),
    mpvClose: () => closed,
  } as Partial<DesktopBridge>;
  const player = createDesktopPlaybackAdapter(() => bridge as DesktopBridge);
  player.mount({
    host: { surface: document.body },
    session: { sourceReference: {} },
    onStatusChange() {},
    onProgress() {},
  } as unknown as PlaybackMountInput);
  // Starts the closing before the guide is drawn, so the preview has to wait for a player that it
  // didn't open itself.
  player.unmount();
  const { wait } = await drawGuide();
  await wait(300);
  expect(seen.streams).toEqual([]);
  markClosed();
  await wait(0);
  expect(seen.streams).toEqual(['a1']);
});
