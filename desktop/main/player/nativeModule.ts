import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join, resolve } from 'node:path';
import type { NativePlayerTrackKind, SurfaceBounds } from '@qelvo/bridge';

/** One libmpv player that draws into a native window. A result other than true is a failure. */
export interface MpvPlayer {
  setTitle(title: string): unknown;
  setBounds(bounds: SurfaceBounds): unknown;
  load(content: { url: string; subtitleUrl: string; resumePosition: number; isOnAir: boolean }): unknown;
  setVisible(visible: boolean): unknown;
  play(): unknown;
  pause(): unknown;
  toggle(): unknown;
  seekBy(seconds: number): unknown;
  setVolume(volume: number): unknown;
  raiseSubtitles(isRaised: boolean): unknown;
  setTrack(kind: NativePlayerTrackKind, trackId: string | null): unknown;
  /**
   * Records the stream into the file at `path`, beginning with the picture on the screen. If `isFromNow` is
   * true, the data that libmpv has already read ahead is left out. An empty path ends the recording, and the
   * event "recording-closed" follows.
   */
  setStreamRecord(path: string, isFromNow?: boolean): unknown;
  destroyAsync(): Promise<unknown>;
}

interface MpvBinding {
  /** Loads libmpv in the background. */
  preload(libraryPath: string): void;
  readonly MpvPlayer: new (
    options: { libraryPath: string; nativeWindowHandle: Buffer },
    onEvent: (event: unknown) => void,
  ) => MpvPlayer;
}

const { platform, arch } = process;
const target = `${platform}-${arch}`;

function libraryCandidates(bundled: (name: string) => string[]) {
  if (platform === 'win32') return ['mpv-2.dll', 'libmpv-2.dll'].flatMap(bundled);
  if (platform === 'darwin') {
    const names = ['libmpv.2.dylib', 'libmpv.dylib'];
    const folders = ['/opt/homebrew/lib', '/usr/local/lib'];
    return [
      ...names.flatMap(bundled),
      ...folders.flatMap((folder) => names.map((name) => join(folder, name))),
    ];
  }
  // Debian keeps libraries in a folder named after the processor, Fedora in lib64.
  const debianFolder = `/usr/lib/${arch === 'arm64' ? 'aarch64' : 'x86_64'}-linux-gnu`;
  const folders = ['/usr/lib', '/usr/local/lib', debianFolder, '/usr/lib64'];
  return [...bundled('libmpv.so.2'), ...folders.map((folder) => join(folder, 'libmpv.so.2'))];
}

/** Returns a sentence that tells how to get libmpv on this system. */
export function adviseOnLibrary() {
  if (platform === 'darwin') return 'run "brew install mpv"';
  if (platform === 'win32') return 'download libmpv-2.dll and set QELVO_LIBMPV_PATH to its path';
  return 'install the package that Debian calls libmpv2';
}

/** Looks for the native module and for libmpv. A path is null if its file wasn't found. */
export function locateNativePlayer() {
  const { QELVO_MPV_ADDON_PATH, QELVO_LIBMPV_PATH } = process.env;
  // Undefined in tests that run without Electron.
  const resources: string | undefined = process.resourcesPath;
  const inResources = (folder: string) => (name: string) =>
    resources ? [join(resources, folder, target, name)] : [];
  const firstExisting = (candidates: readonly (string | undefined)[]) => {
    const found = candidates.find((candidate) => candidate && existsSync(candidate));
    return found ? resolve(found) : null;
  };
  return {
    addonPath: firstExisting([
      QELVO_MPV_ADDON_PATH,
      ...inResources('native')('qelvo_mpv.node'),
      join(import.meta.dirname, '../../desktop/native/build/Release/qelvo_mpv.node'),
    ]),
    libraryPath: firstExisting([QELVO_LIBMPV_PATH, ...libraryCandidates(inResources('libmpv'))]),
  };
}

export const loadNativeModule = (path: string): MpvBinding => createRequire(import.meta.url)(path);
