/*
 * Keeps one handler per channel name and turns a page's call into an encoded text. `answerPage`
 * reads the map that `handle` fills, so a handler has to be registered before the first call on
 * its channel arrives.
 */
import type { HostMessage, PageMessage } from './messages';
import type { WebContents } from './webContents';
import { encode } from './wire';

interface InvokeEvent {
  readonly sender: WebContents;
}
type Handler = (event: InvokeEvent, ...values: unknown[]) => unknown;

const handlers = new Map<string, Handler>();

export const ipcMain = {
  handle(channel: string, handler: Handler) {
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    handlers.set(channel, handler);
  },
};

const encodeAnswer = (answer: HostMessage) => encode(answer);

/** Runs the handler of a page's call and returns the encoded answer. Failures are worded as in Electron. */
export async function answerPage(
  sender: WebContents,
  { id, channel, values }: Extract<PageMessage, { kind: 'invoke' }>,
): Promise<string> {
  try {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    // Encoding happens inside the `try`, so a result that `encode` throws on is also answered with
    // a failure.
    return encodeAnswer({ kind: 'answer', id, value: await handler({ sender }, ...values) });
  } catch (error) {
    // If the handler for 'save' throws `new Error('full')`, the message ends in "'save': Error:
    // full".
    return encodeAnswer({
      kind: 'failure',
      id,
      message: `Error invoking remote method '${channel}': ${error}`,
    });
  }
}
