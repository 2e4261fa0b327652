import { expect, it, vi } from 'vitest';

vi.mock('electron', () => import('../testing/electron'));

// Runs only on Linux, because a machine with macOS or Windows may have the library that must be missing here.
it.runIf(process.platform === 'linux').each([
  ['darwin', 'brew install mpv'],
  ['win32', 'QELVO_LIBMPV_PATH'],
])('says on %s how to get a libmpv that is missing', async (platform, advice) => {
  vi.stubEnv('QELVO_LIBMPV_PATH', '');
  vi.stubGlobal('process', Object.create(process, { platform: { value: platform } }));
  vi.resetModules();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { DesktopMpvService } = await import('./DesktopMpvService');
  new DesktopMpvService(null as never, async () => null, null as never).logReadiness();
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.any(String), {
    reason: expect.stringContaining(advice),
  });
});
