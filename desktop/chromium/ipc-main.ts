/*
 * Keeps one handler per channel name and runs the matching one when a page calls. `handle` and
 * `removeHandler` change the shared map, and `answerPage` looks the channel up at the time of the
 * call, so a missing handler becomes a failure message instead of a rejected promise.
 */
import { EventEmitter } from 'node:events';
import type { HostMessage, PageMessage } from './messages';
import type { WebContents } from './web-contents';

interface InvokeEvent {
  readonly sender: WebContents;
}
type Handler = (event: InvokeEvent, ...values: unknown[]) => unknown;

const handlers = new Map<string, Handler>();

class IpcMain extends EventEmitter {
  handle(channel: string, handler: Handler) {
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    handlers.set(channel, handler);
  }

  removeHandler(channel: string) {
    handlers.delete(channel);
  }
}

export const ipcMain = new IpcMain();

/** Runs the handler of a call from a page; a failure travels back as Electron words it. */
export async function answerPage(
  sender: WebContents,
  { id, channel, values }: Extract<PageMessage, { kind: 'invoke' }>,
): Promise<HostMessage> {
  try {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    // The `await` has to stay inside the `try`, otherwise a handler's rejected promise would skip
    // the `catch`.
    return { kind: 'answer', id, value: await handler({ sender }, ...values) };
  } catch (error) {
    return { kind: 'failure', id, message: `Error invoking remote method '${channel}': ${error}` };
  }
}
