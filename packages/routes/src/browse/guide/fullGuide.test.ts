// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { startGuide } from './testing/startGuide';

async function openGuide(channelCount: number, lockedId?: string) {
  const screen = await startGuide(channelCount, lockedId);
  screen.setInput({ isFullEpgMode: true });
  await screen.settle();
  // `read` returns the state at the time of the call, so it must be called again after each step.
  return { ...screen, read: screen.browse.fullGuide.state.get };
}

it('fetches five guides at a time, of the rows in view, and none of a locked channel', async () => {
  const { browse, asked, answer, settle } = await openGuide(40, 'a2');
  // The first batch has ten eligible channels, a1 and a3 to a11, but only five requests run at
  // once.
  expect(asked.join()).toBe('a1,a3,a4,a5,a6');
  await answer(...asked);
  expect(asked.slice(5).join()).toBe('a7,a8,a9,a10,a11');
  await answer(...asked);
  await browse.items.loadMoreItems();
  await settle();

  // Rows count from 0, so 24 to 27 are a25 to a28, and five more rows are loaded ahead, up to a33.
  // The first five take the free turns, and a30 follows as soon as a25 is answered.
  browse.fullGuide.showRows(24, 27);
  expect(asked.slice(10).join()).toBe('a25,a26,a27,a28,a29');
  await answer('a25');
  expect(asked.slice(15).join()).toBe('a30');
});

it('does not count the time that a channel waits for its turn', async () => {
  const { read, asked, answer, wait } = await openGuide(10);
  // The second five are answered 8 seconds after the opening, beyond the limit of 7, but only 4
  // seconds after their own requests began.
  for (const _ of ['a1 to a5', 'a6 to a10']) {
    await wait(4000);
    await answer(...asked);
  }
  const programmes = [...read().programmesByChannelId.values()];
  expect(programmes.map(({ length }) => length)).toEqual(Array(10).fill(3));
});

it('gives up a silent channel after 7 seconds, and drops its late answer', async () => {
  const { read, answer, wait } = await openGuide(2);
  await wait(2500);
  // No channel has answered yet. The guide stops showing as loading after 2.5 seconds, while the
  // requests go on.
  expect(read().allGuideLoadState).toBe('idle');
  await answer('a1');
  // 2500 + 4400 = 6900 ms, just short of the limit. The next 100 ms reach it.
  await wait(4400);
  expect([...read().loadingChannelIds]).toEqual(['a2']);
  await wait(100);
  await answer('a2');
  expect(read().loadingChannelIds.size).toBe(0);
  // The empty list marks the request as ended, so the channel isn't requested again.
  expect(read().programmesByChannelId.get('a2')).toEqual([]);
});

it('drops an answer that comes after the guide was closed', async () => {
  const { read, answer, setInput, settle } = await openGuide(2);
  setInput({ isFullEpgMode: false });
  await settle();
  await answer('a1');
  expect(read().programmesByChannelId.size).toBe(0);
});

it('reads the channels from the library when the list has none', async () => {
  const { browse, setInput, settle, wait } = await startGuide(30);
  // The search leaves the list empty before the guide opens, so its channels can come only from
  // the fallback.
  setInput({ playlistSearchQuery: 'no such channel' });
  await wait(1000);
  setInput({ isFullEpgMode: true });
  await settle();
  expect(browse.fullGuide.state.get().fullEpgChannels).toHaveLength(30);
});
