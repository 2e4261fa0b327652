import { createHash } from 'node:crypto';
import { mkdirSync, realpathSync } from 'node:fs';
import { connect, createServer } from 'node:net';

export interface InstanceLock {
  release(): void;
}

/**
 * Returns the name of a socket for this folder. Linux lets only one process use a name, and frees the name
 * when that process ends, even after a crash.
 */
function nameSocket(folder: string) {
  mkdirSync(folder, { recursive: true });
  const owner = `${process.getuid?.()} ${realpathSync(folder)}`;
  return `\0qelvo-${createHash('sha256').update(owner).digest('hex')}`;
}

/**
 * Makes this process the only Qelvo that uses `folder`. If another Qelvo already uses it, that one is told
 * about this start.
 */
export function takeInstanceLock(
  folder: string,
  onSecondStart: (argv: string[], workingDirectory: string) => void,
): { lock: InstanceLock } | { reported: Promise<void> } {
  const name = nameSocket(folder);
  const server = createServer((socket) => {
    let text = '';
    socket.on('data', (data) => {
      text += data;
    });
    socket.on('end', () => {
      const start = parseStart(text);
      if (start) onSecondStart(start.argv, start.workingDirectory);
    });
    socket.on('error', () => {});
  });
  // When the name is already taken, `server.listening` below is false.
  server.on('error', () => {});
  server.listen(name);
  if (!server.listening) return { reported: reportStart(name) };
  // The lock alone does not keep the application running.
  server.unref();
  return { lock: { release: () => server.close() } };
}

interface Start {
  readonly argv: string[];
  readonly workingDirectory: string;
}

/** Returns null if the other process ended before it had sent everything. */
function parseStart(text: string): Start | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function reportStart(name: string): Promise<void> {
  return new Promise((resolve) => {
    const start: Start = { argv: process.argv, workingDirectory: process.cwd() };
    const socket = connect(name, () => socket.end(JSON.stringify(start)));
    socket.on('error', () => resolve());
    socket.on('close', () => resolve());
    // A socket emits 'close' only after its data has been read.
    socket.resume();
  });
}
