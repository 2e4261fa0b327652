import { spawn } from 'node:child_process';
import { once } from 'node:events';

// The session runs until this process ends. Then the input of `cat` closes, so `cat` and the session end too.
const untilWeEnd =
  'printf test | gnome-keyring-daemon --unlock --components=secrets >&2; echo "$DBUS_SESSION_BUS_ADDRESS"; cat';

/**
 * Starts an unlocked keyring, in which Electron keeps the key of its encryption. `folder` holds the keyring's
 * data, so that a later start with the same folder finds the same key.
 * @returns the environment variables through which a program finds the keyring, and a function that ends it
 */
export async function startKeyring(folder) {
  const session = spawn('dbus-run-session', ['--', 'sh', '-c', untilWeEnd], {
    stdio: ['pipe', 'pipe', 'ignore'],
    detached: true,
    // With the developer's own folders, the daemon would try to unlock the developer's keyring.
    env: { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: folder },
  });
  const [address] = await Promise.race([once(session.stdout, 'data'), once(session, 'exit')]);
  if (!Buffer.isBuffer(address)) throw new Error('The session bus of the keyring did not start.');
  session.unref();
  session.stdin.unref();
  session.stdout.unref();
  return {
    // Electron looks for this keyring only on a desktop that has it.
    env: { DBUS_SESSION_BUS_ADDRESS: String(address).trim(), XDG_CURRENT_DESKTOP: 'GNOME' },
    close: () => session.stdin.end(),
  };
}
