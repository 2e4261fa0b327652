// @vitest-environment happy-dom

import type { DownloadTask, RecordingStartRequest } from '@qelvo/bridge';
import { appLibraryDatabase as library } from '@qelvo/library';
import { createProvider } from '@qelvo/library/testing';
import type { PlaybackStatus } from '@qelvo/playback';
import { act, clickButton, fireEvent } from '@qelvo/shell/testing';
import { expect, it, vi } from 'vitest';
import { channel, createSession, film, press, query, showPlayer, wait } from './testing/showPlayer';

const areControlsHidden = () => query('.app-playback__controls-row--hidden') !== null;
const focusedClass = () => document.activeElement?.className ?? '';

it('mounts once for each playback, and reports progress under the key of its own', async () => {
  const { adapter, onProgress, draw } = await showPlayer(film);
  const snapshot = { currentTime: 61, duration: 3600 };
  await act(async () => adapter.mounted[0]?.onProgress(snapshot));
  expect(query('.app-playback__progress')?.textContent).toBe('1:011:00:00');

  // After each progress report, the app passes a new session object for the same playback.
  await draw({ ...createSession(film), resumePosition: 61 });
  expect(adapter.mounted).toHaveLength(1);
  await draw(createSession(film, 'later'));
  expect(adapter.mounted).toHaveLength(2);
  expect(adapter.unmount).toHaveBeenCalledOnce();

  await act(async () => adapter.mounted[0]?.onProgress(snapshot));
  expect(onProgress.mock.lastCall).toEqual([snapshot, 'now|film']);
});

it('shows the whole first character of the title where there is no picture', async () => {
  await showPlayer({ ...channel, title: ' 🎬 Cinema One', imageUrl: null });
  expect(query('.app-playback__poster')?.textContent).toBe('🎬');
});

it('hides the controls after a while and brings them back with the focus', async () => {
  await showPlayer(film);
  await wait(5000);
  expect(areControlsHidden()).toBe(true);
  act(() => (document.activeElement as HTMLElement).blur());
  await press('ArrowLeft');
  expect(areControlsHidden()).toBe(false);
  expect(focusedClass()).toContain('app-playback__control-play');
});

it('moves among the controls and seeks from the progress bar', async () => {
  const { adapter } = await showPlayer(film);
  await press('ArrowRight');
  await press('Enter');
  await press('ArrowDown');
  await press('ArrowLeft');
  await press('ArrowUp');
  expect(adapter.seekBy.mock.calls).toEqual([[10], [-10]]);
  expect(focusedClass()).toContain('app-playback__control-play');
});

it('pauses what has begun by keys, but not by the one that opened the player or woke the controls', async () => {
  const { adapter, report } = await showPlayer(film);
  await press('Enter');
  await report(({ onStatusChange }) => onStatusChange('playing'));
  await press('Enter', { repeat: true });
  expect(adapter.toggle).not.toHaveBeenCalled();
  await press('Enter');
  await press('MediaPlayPause');
  expect(adapter.toggle).toHaveBeenCalledTimes(2);
  await wait(5000);
  act(() => (document.activeElement as HTMLElement).blur());
  await press('Enter');
  expect(adapter.toggle).toHaveBeenCalledTimes(2);
  expect(areControlsHidden()).toBe(false);
});

it('leaves the keys to a dialog above it', async () => {
  const { onClose } = await showPlayer(film);
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.className = 'app-shell__modal-overlay';
  await press('Escape');
  expect(onClose).not.toHaveBeenCalled();
  dialog.remove();
  await press('Backspace');
  expect(onClose).toHaveBeenCalledOnce();
});

it('tells of an error until someone tries again', async () => {
  const { adapter } = await showPlayer(film);
  await wait(5000);
  await act(async () => adapter.mounted[0]?.onStatusChange('error'));
  await wait(10_000);
  expect(areControlsHidden()).toBe(false);
  await clickButton('Retry');
  expect(adapter.play).toHaveBeenCalledOnce();
  // The press on Retry must not count as a press on the picture too.
  expect(adapter.toggle).not.toHaveBeenCalled();
});

it('takes back a seek that the engine never made', async () => {
  await showPlayer(film);
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 100, 6));
  const bar = query('.app-playback__progress');
  if (bar) fireEvent.pointerDown(bar, { button: 0, clientX: 50 });
  expect(bar?.textContent).toBe('30:001:00:00');
  await wait(1000);
  expect(bar?.textContent).toBe('0:301:00:00');
});

it('tries a past programme once in its other form, and keeps a URL that has shown a picture', async () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => undefined);
  const url = 'http://panel/timeshift/runa/secret/30/2026-01-01:20-00/55';
  const past = { ...channel, id: 'channel::catchup::1', playbackUrl: `${url}.ts` };
  const { onPlayReference, draw, report } = await showPlayer(past);
  const fail = () => report((engine) => engine.onStatusChange('error'));
  await fail();
  await draw(createSession({ ...past, playbackUrl: url }, 'later'));
  await fail();
  expect(onPlayReference.mock.calls).toMatchObject([[{ playbackUrl: url }, { originType: 'player' }]]);
  expect(JSON.stringify(log.mock.calls)).not.toMatch(/runa|secret/);

  await draw(createSession({ ...past, playbackUrl: `${url}6.ts` }, 'last'));
  await report((engine) => engine.onStatusChange('playing'));
  await fail();
  expect(onPlayReference).toHaveBeenCalledOnce();
});

it('begins again with the first form of a channel when someone tries again', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  const [hls = '', ts = ''] = ['m3u8', 'ts'].map((form) => `http://panel/live/runa/secret/55.${form}`);
  const { adapter, onPlayReference, draw, report } = await showPlayer({ ...channel, playbackUrl: hls });
  const fail = () => report((engine) => engine.onStatusChange('error'));
  const isErrorShown = () => query('.app-playback__error-group') !== null;
  await fail();
  expect(isErrorShown()).toBe(false);
  await draw(createSession({ ...channel, playbackUrl: ts }, 'later'));
  await fail();
  expect(isErrorShown()).toBe(true);
  await clickButton('Retry');
  await draw(createSession({ ...channel, playbackUrl: hls }, 'last'));
  await fail();
  const tried = onPlayReference.mock.calls.map(([{ playbackUrl }]) => playbackUrl);
  expect(tried).toEqual([ts, hls, ts]);

  await draw(createSession({ ...channel, playbackUrl: ts }, 'at last'));
  await report((engine) => engine.onStatusChange('playing'));
  await fail();
  await clickButton('Retry');
  expect(onPlayReference).toHaveBeenCalledTimes(3);
  expect(adapter.play).toHaveBeenCalledOnce();
});

it('asks a provider that has refused a channel again, in turns for both of its forms', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => undefined);
  const url = 'http://panel/live/runa/secret/55';
  const { adapter, onPlayReference, draw, report } = await showPlayer({
    ...channel,
    playbackUrl: `${url}.m3u8`,
  });
  const change = (status: PlaybackStatus) => report((engine) => engine.onStatusChange(status));
  await change('refused');
  expect(query('.app-playback__loading')).not.toBeNull();
  expect(onPlayReference).not.toHaveBeenCalled();
  await wait(1000);
  await draw(createSession({ ...channel, playbackUrl: `${url}.ts` }, 'later'));
  await change('error');
  await draw(createSession({ ...channel, playbackUrl: `${url}.m3u8` }, 'last'));
  const tried = onPlayReference.mock.calls.map(([{ playbackUrl }]) => playbackUrl);
  expect(tried).toEqual([`${url}.ts`, `${url}.m3u8`]);

  await change('playing');
  await change('refused');
  await wait(1000);
  expect(onPlayReference).toHaveBeenCalledTimes(2);
  expect(adapter.play).toHaveBeenCalledOnce();
});

it('returns from silence to the volume that was heard last, also in the next film', async () => {
  const { adapter, draw } = await showPlayer(film);
  await clickButton('Mute');
  expect(adapter.getVolume()).toBe(0);
  await draw(createSession({ ...film, id: 'another' }));
  await clickButton('Unmute');
  expect(adapter.getVolume()).toBe(40);
});

it('starts one recording at a time and stops the one that runs', async () => {
  const task = { id: 't', mediaKind: 'recording', status: 'recording', recordingSessionId: 'channel' };
  let answer: () => void = () => undefined;
  const startRecording = vi.fn(
    (_request: RecordingStartRequest) =>
      new Promise<{ ok: true; task: DownloadTask }>((resolve) => {
        answer = () => resolve({ ok: true, task: task as DownloadTask });
      }),
  );
  const stopRecording = vi.fn(async () => ({ ok: true, task: task as DownloadTask }) as const);
  await library.providers.upsert(createProvider({ id: 'active', isActive: true }));
  await showPlayer({ ...channel, title: ' ', providerId: '' }, { startRecording, stopRecording });
  await clickButton('Record');
  await clickButton('Record');
  expect(startRecording).toHaveBeenCalledOnce();
  expect(startRecording.mock.lastCall?.[0]).toMatchObject({
    playbackSessionId: 'channel',
    channelTitle: 'Qelvo',
    programTitle: null,
    providerId: 'active',
  });
  await act(async () => answer());
  await clickButton('Stop recording');
  expect(stopRecording).toHaveBeenCalledWith('channel');
});
