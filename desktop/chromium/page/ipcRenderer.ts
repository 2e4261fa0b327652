/*
 * Imitates the page's side of Electron's IPC on top of a `send` function. `invoke` stores a
 * promise under a new id and sends the call, and `receive` settles that promise when a message
 * with the same id comes back. Events have no id and go to the listeners of their channel.
 */
import type { HostMessage, PageMessage } from '../messages';

type Listener = (event: object, ...values: unknown[]) => void;
type IpcMessage = Extract<HostMessage, { kind: 'answer' | 'failure' | 'event' }>;

export function createIpcRenderer(send: (message: PageMessage) => void) {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  const listeners = new Map<string, Listener[]>();
  let lastId = 0;

  const ipcRenderer = {
    invoke(channel: string, ...values: unknown[]) {
      return new Promise((resolve, reject) => {
        lastId += 1;
        // The call is stored before it is sent, so even an immediate answer finds it.
        waiting.set(lastId, { resolve, reject });
        send({ kind: 'invoke', id: lastId, channel, values });
      });
    },
    on(channel: string, listener: Listener) {
      // A new array leaves a running loop in `receive` undisturbed when a listener adds or removes
      // another.
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    removeListener(channel: string, listener: Listener) {
      const kept = [...(listeners.get(channel) ?? [])];
      // If a listener was added twice, one call removes the later entry: [a, b, a] becomes [a, b].
      const index = kept.lastIndexOf(listener);
      if (index >= 0) kept.splice(index, 1);
      listeners.set(channel, kept);
      return ipcRenderer;
    },
  };

  const receive = (message: IpcMessage) => {
    if (message.kind === 'event') {
      for (const listener of listeners.get(message.channel) ?? []) listener({}, ...message.values);
      return;
    }
    // An unknown id finds no call, and the message is then ignored.
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.kind === 'answer') call?.resolve(message.value);
    else call?.reject(new Error(message.message));
  };

  return { ipcRenderer, receive };
}
