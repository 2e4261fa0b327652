/*
 * Keeps a lock file in the user-data folder and passes the arguments of later starts to the
 * process that holds it. The file names its owner by process id and start time, and counts only
 * while /proc shows the same pair. A later start sends one JSON text over a Unix socket and ends
 * the connection, upon which the holder calls `onSecondStart`.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import path from 'node:path';

/** A process id alone may by now belong to another process; its start time tells them apart. */
function describeProcess(pid: number | string): string | null {
  try {
    // The program's name, field 2, stands in parentheses and may contain spaces, so the text is
    // cut after the last `) `. The rest begins with field 3, so index 19 is field 22, the start
    // time.
    const afterName = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').pop() ?? '';
    return `${pid} ${afterName.split(' ')[19]}`;
  } catch {
    return null;
  }
}

function holdsLock(file: string): boolean {
  try {
    const owner = readFileSync(file, 'utf8');
    // If the owner has ended, `describeProcess` returns null, or another start time if its id was
    // given away again. Neither equals the text in the file.
    return owner === describeProcess(owner.split(' ')[0] ?? '');
  } catch {
    // No lock file means that nobody holds the lock.
    return false;
  }
}

export interface InstanceLock {
  release(): void;
}

/** Takes the lock of a user-data folder, or reports this start to the process that holds it. */
export function takeInstanceLock(
  folder: string,
  onSecondStart: (argv: string[], workingDirectory: string) => void,
): { lock: InstanceLock } | { reported: Promise<void> } {
  mkdirSync(folder, { recursive: true });
  const lockFile = path.join(folder, 'instance.lock');
  const socketPath = path.join(folder, 'instance.sock');
  if (holdsLock(lockFile)) return { reported: reportStart(socketPath) };
  writeFileSync(lockFile, describeProcess(process.pid) ?? '');
  // A socket file left behind by a crash would make `listen` fail, because its address counts as
  // in use.
  rmSync(socketPath, { force: true });
  const server = listenForStarts(socketPath, onSecondStart);
  return {
    lock: {
      release() {
        server.close();
        rmSync(lockFile, { force: true });
      },
    },
  };
}

function listenForStarts(
  socketPath: string,
  onSecondStart: (argv: string[], workingDirectory: string) => void,
): Server {
  const server = createServer((socket) => {
    let text = '';
    socket.on('data', (data) => {
      text += data;
    });
    // The data can arrive in several pieces, so it is parsed only when the sender has ended its
    // side.
    socket.on('end', () => {
      const { argv, workingDirectory } = JSON.parse(text);
      onSecondStart(argv, workingDirectory);
    });
    socket.on('error', () => {});
  });
  server.on('error', (error) => console.warn('[desktop] a second start will go unseen', error.message));
  server.listen(socketPath);
  // The lock alone does not keep the application running.
  return server.unref();
}

function reportStart(socketPath: string): Promise<void> {
  return new Promise((resolve) => {
    const socket = connect(socketPath, () => {
      socket.end(JSON.stringify({ argv: process.argv, workingDirectory: process.cwd() }));
    });
    // A failed connection resolves too, so the caller never waits for a holder that is gone.
    socket.on('error', () => resolve());
    socket.on('close', () => resolve());
  });
}
