import { app, type Event } from 'electron';
import { expect, it, vi } from 'vitest';
import { createShutdown } from './shutdown';

vi.mock('electron', () => ({ app: { quit: vi.fn() } }));

it('stops every service once, though one fails and one hangs, and then lets the program end', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  const stopped: string[] = [];
  const shutdown = createShutdown([
    () => Promise.reject(new Error('no player')),
    () => new Promise(() => stopped.push('hanging')),
    () => stopped.push('last'),
  ]);
  const preventDefault = vi.fn();
  const askToQuit = () => shutdown({ preventDefault } as unknown as Event);
  for (let request = 0; request < 3; request += 1) askToQuit();
  await vi.runAllTimersAsync();
  expect(stopped).toEqual(['hanging', 'last']);
  expect(app.quit).toHaveBeenCalledOnce();
  askToQuit();
  expect(preventDefault).toHaveBeenCalledTimes(3);
  vi.useRealTimers();
});
