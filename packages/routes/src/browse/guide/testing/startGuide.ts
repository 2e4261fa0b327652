import type { GuideChannel } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';
import { createGuideEntry } from '@qelvo/library/testing';
import { act } from '@qelvo/shell/testing';
import { onTestFinished, vi } from 'vitest';
import { createTestBrowse } from '../../testing/createTestBrowse';
import { createAssets } from '../../testing/kit';

/** Half past ten. Each programme begins at a full hour. */
const now = new Date(2026, 0, 1, 10, 30);
const atHour = (hour: number) => new Date(2026, 0, 1, hour).toISOString();

const listHours = (channelId: string, hours: readonly number[]) =>
  hours.map((hour) =>
    createGuideEntry({ id: `${channelId} at ${hour}`, startAt: atHour(hour), stopAt: atHour(hour + 1) }),
  );

/**
 * Opens a list of channels "a1", "a2" and so on, with fake timers. The requests for a channel's guide are
 * pending until the test calls `answer` with the channel's id.
 */
export async function startGuide(channelCount: number, lockedId?: string) {
  vi.useFakeTimers({ now });
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(console, 'info').mockReturnValue();

  const asked: string[] = [];
  const requests: { readonly id: string; answer(): void }[] = [];
  const askFor = (readHours: () => readonly number[]) => (channel: GuideChannel) =>
    new Promise<readonly GuideEntry[]>((resolve) => {
      asked.push(channel.id);
      requests.push({ id: channel.id, answer: () => resolve(listHours(channel.id, readHours())) });
    });
  const readHour = () => new Date().getHours();

  const channels = createAssets(channelCount, 'live', {
    xmltvChannelId: 'http://panel.example/guide',
    hasCatchup: true,
  });
  const screen = await createTestBrowse({
    route: 'live/list',
    items: channels.map((channel) => ({ ...channel, isProtected: channel.id === lockedId })),
    guides: {
      listCurrentAndNext: askFor(() => [readHour(), readHour() + 1]),
      listAll: askFor(() => [9, 10, 11]),
    },
    access: { isEnabled: () => true },
  });

  return {
    ...screen,
    asked,
    wait: (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms)),
    async answer(...ids: string[]) {
      for (const request of requests) if (ids.includes(request.id)) request.answer();
      await screen.settle();
    },
  };
}
