// @vitest-environment happy-dom

import type { DownloadsSnapshot, DownloadTask } from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import { expect, it, vi } from 'vitest';
import type { DesktopDownloadsClient } from '../contracts';
import { act, render, screen, settle, t, user } from '../testing';
import { DesktopDownloadButton } from './DesktopDownloadButton';
import { DesktopDownloadsProvider, emptySnapshot } from './DesktopDownloadsContext';

const reference = {
  id: 'film',
  providerId: 'p',
  kind: 'asset',
  routeType: 'movie',
  title: 'The Long Tide',
  playbackUrl: 'http://panel.example/1.mp4',
} as SavedReference;
const task = {
  id: 't',
  referenceId: 'film',
  providerId: 'p',
  mediaKind: 'movie',
  title: 'The Long Tide',
  status: 'queued',
  progress: null,
} as DownloadTask;

async function show(client: Partial<DesktopDownloadsClient>, shown = reference) {
  const onError = vi.fn();
  let push: (snapshot: DownloadsSnapshot) => void = () => undefined;
  const host = {
    getSnapshot: async () => emptySnapshot,
    subscribe: (listener: typeof push) => {
      push = listener;
      return () => undefined;
    },
    ...client,
  } as DesktopDownloadsClient;
  render(
    <DesktopDownloadsProvider client={host} onError={onError} onPlayTask={() => undefined}>
      <DesktopDownloadButton reference={shown} t={t} locale="en" />
    </DesktopDownloadsProvider>,
  );
  await settle();
  const button = () => screen.getByRole('button');
  return { onError, button, push: (snapshot: DownloadsSnapshot) => act(async () => push(snapshot)) };
}

it('starts one download for a double click, and shows it before the host tells of it', async () => {
  const enqueue = vi.fn(async () => ({ ok: true, task }) as const);
  const { button } = await show({ enqueue });
  await act(async () => {
    button().click();
    button().click();
  });
  expect(enqueue).toHaveBeenCalledOnce();
  expect(button().className).toContain('--queued');
  expect(button().title).toBe('The Long Tide · Queued');
});

it('names a provider also for a favourite, which belongs to none, and finds its download again', async () => {
  const enqueue = vi.fn<DesktopDownloadsClient['enqueue']>(async () => ({ ok: true, task }));
  const { button } = await show({ enqueue }, { ...reference, providerId: '' });
  await user.click(button());
  expect(enqueue.mock.lastCall?.[0].providerId).toBeTruthy();
  expect(button().className).toContain('--queued');
});

it('offers no second download of a title that is in another list, too', async () => {
  const id = 'xtream:p:movie:asset:7';
  const { button, push } = await show({}, { ...reference, id: `${id}:2` });
  await push({ ...emptySnapshot, tasks: [{ ...task, referenceId: `${id}:1`, status: 'completed' }] });
  expect(button().title).toBe('Play');
});

it('reports a failure once, also when the host is gone', async () => {
  const { button, onError } = await show({ enqueue: () => Promise.reject(new Error('gone')) });
  await user.click(button());
  expect(onError.mock.calls).toEqual([['unknown']]);
  expect(button().getAttribute('aria-disabled')).toBe('false');
});

it('reports a recording that fails by itself, once', async () => {
  const { onError, push } = await show({});
  const recording = { ...task, mediaKind: 'recording', status: 'recording' } as const;
  const failed = { ...recording, status: 'failed', errorCode: 'recording-failed' } as const;
  for (const state of [recording, failed, failed]) await push({ ...emptySnapshot, tasks: [state] });
  expect(onError.mock.calls).toEqual([['recording-failed']]);
});

it('keeps what the host pushed when the first answer comes late', async () => {
  let answer: (snapshot: DownloadsSnapshot) => void = () => undefined;
  const { button, push } = await show({
    getSnapshot: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  });
  await push({ ...emptySnapshot, tasks: [{ ...task, status: 'completed' }] });
  await act(async () => answer(emptySnapshot));
  expect(button().className).toContain('--completed');
});
