import { expect, it, vi } from 'vitest';
import { type RecordingCoordinator, SessionRecorder } from './SessionRecorder';

vi.useFakeTimers();
vi.mock('node:timers/promises', () => ({
  setTimeout: (ms: number, value: unknown) => new Promise((resolve) => setTimeout(resolve, ms, value)),
}));

const closed = { type: 'recording-closed', failed: false };
const writeError = (message: string) => ({ type: 'log', level: 'error', prefix: 'recorder', message });
const lostPackets = (count: number) => Array(count).fill(writeError('Failed writing packet.\n'));

async function startRecording() {
  const setStreamRecord = vi.fn(() => true);
  const finalizeRecording = vi.fn(async () => ({ ok: true }));
  const prepareRecording = vi.fn(async () => ({ ok: true, taskId: 't', outputPath: '/t.ts' }));
  const coordinator = { prepareRecording, finalizeRecording } as unknown as RecordingCoordinator;
  const recorder = new SessionRecorder({ setStreamRecord }, coordinator);
  await recorder.start({ playbackSessionId: 'p', referenceId: 'r', providerId: 'x', channelTitle: 'One' });
  const tell = async (...events: Record<string, unknown>[]) => {
    for (const event of events) recorder.handleEvent(event);
    await vi.advanceTimersByTimeAsync(1000);
  };
  return { recorder, tell, setStreamRecord, prepareRecording, finalizeRecording };
}

it.each([
  { when: 'the file is closed', events: [closed], failure: undefined },
  {
    when: 'its end was not written',
    events: [writeError('Writing trailer failed.\n'), closed],
    failure: 'recording-failed',
  },
  { when: 'the player never closes it', events: [], failure: 'recording-failed' },
])('finishes a stopped recording when $when, and not before', async ({ events, failure }) => {
  const { recorder, tell, finalizeRecording } = await startRecording();
  const stopped = recorder.stop();
  await tell();
  expect(finalizeRecording).not.toHaveBeenCalled();
  await tell(...events);
  await vi.runAllTimersAsync();
  await stopped;
  expect(finalizeRecording.mock.calls).toEqual([['t', failure]]);
});

it('outlasts single bad packets, and ends as failed when nothing can be written any more', async () => {
  const { tell, setStreamRecord, finalizeRecording } = await startRecording();
  for (let minute = 0; minute < 30; minute += 1) {
    await tell(...lostPackets(3));
    vi.advanceTimersByTime(60_000);
  }
  expect(setStreamRecord).not.toHaveBeenCalledWith('');
  await tell(...lostPackets(100));
  expect(setStreamRecord).toHaveBeenCalledWith('');
  await tell(closed);
  expect(finalizeRecording.mock.calls).toEqual([['t', 'recording-failed']]);
});

const newTrack = [
  { type: 'log', level: 'error', prefix: 'lavf', message: 'New stream appeared; stopping recording.\n' },
  { ...closed, failed: true },
];
const oldPacket = [
  { type: 'log', level: 'error', prefix: 'ffmpeg', message: 'mpegts: non monotonically increasing dts' },
  writeError('Failed writing packet.\n'),
];
const progress = (currentTime: number) => ({ type: 'progress', currentTime });

it.each([
  { reason: 'another track is chosen', events: newTrack, isFromNow: false },
  {
    reason: 'its clock was set back',
    events: [...Array(100).fill(oldPacket).flat(), closed],
    isFromNow: true,
  },
  {
    reason: 'its clock jumps ahead',
    events: [progress(9), progress(10), progress(400), closed],
    isFromNow: false,
  },
])('goes on in a new file when $reason', async ({ events, isFromNow }) => {
  const { tell, setStreamRecord, finalizeRecording } = await startRecording();
  await tell(...events);
  expect(finalizeRecording.mock.calls).toEqual([['t', undefined]]);
  expect(setStreamRecord.mock.calls).toEqual([['/t.ts', false], [''], ['/t.ts', isFromNow]]);
});

it('stays stopped when another track is chosen meanwhile', async () => {
  const { recorder, tell, setStreamRecord, finalizeRecording } = await startRecording();
  void recorder.stop();
  await tell(...newTrack);
  expect(finalizeRecording.mock.calls).toEqual([['t', undefined]]);
  expect(setStreamRecord).toHaveBeenCalledTimes(2);
});

it('can be stopped while its next file is prepared', async () => {
  const { recorder, tell, setStreamRecord, prepareRecording } = await startRecording();
  const stopped = new Promise((resolve) => {
    prepareRecording.mockImplementation(async () => {
      await Promise.resolve();
      resolve(recorder.stop());
      return { ok: true, taskId: 'u', outputPath: '/u.ts' };
    });
  });
  await tell(...newTrack);
  await tell(closed);
  expect(setStreamRecord).toHaveBeenLastCalledWith('');
  expect(await stopped).toEqual({ ok: true });
});
