/*
 * Checks what the renderer draws without opening a window. The module's built objects are linked
 * with an offscreen surface, and the player gets the path of a picture file where it otherwise
 * gets a window handle. The test then reads that file again and again until its size and corner
 * colours are as expected.
 */
import { execFile } from 'node:child_process';
import { copyFile, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, it, onTestFinished, vi } from 'vitest';
import { loadNativeModule, locateNativePlayer } from '../main/player/nativeModule';

const run = promisify(execFile);
const release = join(import.meta.dirname, 'build/Release');

/** Links the built module with `offscreen_surface.cc`, which needs no window. */
async function buildOffscreenModule(folder: string) {
  // Reuses the objects of the finished build, so the native module must be built first.
  const objects = ['engine', 'mpv_api', 'player', 'renderer', 'linux/library'].map((name) =>
    join(release, `obj.target/qelvo_mpv/src/${name}.o`),
  );
  const source = join(import.meta.dirname, 'testing/offscreen_surface.cc');
  const output = join(folder, 'offscreen.node');
  await run('g++', ['-std=c++17', '-shared', '-fPIC', source, ...objects, '-lEGL', '-o', output]);
  await copyFile(join(release, 'qelvo_allocator.node'), join(folder, 'qelvo_allocator.node'));
  return loadNativeModule(output);
}

/** The colours of a picture's first and last pixel: bottom left and top right. */
async function readCorners(path: string) {
  const bytes = await readFile(path);
  // A channel counts as lit above 128, so small colour shifts from the film's compression don't
  // matter.
  const colour = (at: number) =>
    ['red', 'green', 'blue'].filter((_, part) => bytes.readUInt8(at + part) > 128);
  // Each pixel takes four bytes: 10,000 bytes are 2,500 pixels, and the last pixel starts four
  // bytes before the end.
  return { pixels: bytes.length / 4, bottom: colour(0), top: colour(bytes.length - 4) };
}

it.runIf(process.platform === 'linux')(
  'draws the video on a canvas as on macOS: upright, and again at a new size while paused',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'qelvo-renderer-'));
    onTestFinished(() => rm(folder, { recursive: true }));
    const [film, picture] = [join(folder, 'film.mkv'), join(folder, 'picture')];
    // Pads 32 red rows to 64 with blue below them, so a picture drawn upside down would have its
    // corners swapped.
    const redOverBlue = 'color=red:64x32:r=5:d=120,pad=64:64:0:0:blue';
    const [{ MpvPlayer }] = await Promise.all([
      buildOffscreenModule(folder),
      run('ffmpeg', ['-f', 'lavfi', '-i', redOverBlue, film]),
    ]);
    const patience = { timeout: 30_000 };
    const shows = (pixels: number) =>
      expect.poll(() => readCorners(picture), patience).toEqual({ pixels, top: ['red'], bottom: ['blue'] });

    const onEvent = vi.fn();
    const libraryPath = locateNativePlayer().libraryPath ?? '';
    const player = new MpvPlayer({ libraryPath, nativeWindowHandle: Buffer.from(picture) }, onEvent);
    player.setBounds({ x: 0, y: 0, width: 50, height: 50, scaleFactor: 1 });
    player.load({ url: film, subtitleUrl: '', resumePosition: 0, isOnAir: false });
    await shows(50 * 50);

    player.pause();
    await vi.waitFor(() => expect(onEvent).toHaveBeenCalledWith({ type: 'paused' }), patience);
    // A side of 100 at scale 2 has 200 pixels, so 40,000 are expected. The paused film brings no
    // new frame, so the change of size itself must cause the drawing.
    player.setBounds({ x: 0, y: 0, width: 100, height: 100, scaleFactor: 2 });
    await shows(200 * 200);
    // libmpv would end the process here if the player were destroyed before its renderer.
    await player.destroyAsync();
  },
);
