// Compiles on Linux the code that runs only on Windows and macOS. A test is skipped unless the Debian
// packages in its name are installed.
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { it } from 'vitest';

const run = (program: string, args: readonly string[]) =>
  promisify(execFile)(program, args, { cwd: import.meta.dirname });
const strictly = ['-std=c++17', '-fsyntax-only', '-Wall', '-Wextra', '-Werror'];
const mingw = '/usr/bin/x86_64-w64-mingw32-g++-posix';

it.runIf(existsSync(mingw))('compiles for Windows (needs g++-mingw-w64-x86-64-posix)', async () => {
  const headers = [join(dirname(process.execPath), '../include/node'), '../../node_modules/node-addon-api'];
  await run(mingw, [
    ...strictly,
    '-DNODE_ADDON_API_DISABLE_CPP_EXCEPTIONS',
    ...headers.flatMap((folder) => ['-isystem', folder]),
    ...['engine', 'mpv_api', 'player', 'renderer', 'windows'].map((name) => `src/${name}.cc`),
  ]);
});

it.runIf(['/usr/bin/clang', '/usr/include/GNUstep/Cocoa'].every(existsSync))(
  'compiles for macOS (needs clang and libgnustep-gui-dev)',
  async () => {
    // The headers of Objective-C's runtime lie among gcc's own.
    const { stdout: runtimeHeaders } = await run('gcc', ['-print-file-name=include']);
    await run('clang', [
      ...strictly,
      ...['-isystem', '/usr/include/GNUstep', '-idirafter', runtimeHeaders.trim()],
      ...['-include', 'testing/newer_cocoa.h', 'src/mac.mm'],
    ]);
  },
);
