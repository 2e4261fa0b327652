import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
// The package `playwright-core` doesn't export these types, so they are imported from its file.
import type { Protocol } from '../../node_modules/playwright-core/types/protocol';

type Commands = Protocol.CommandParameters;
type Answers = Protocol.CommandReturnValues;
type Events = Protocol.Events;

interface Message {
  readonly id?: number;
  readonly method?: string;
  readonly params?: unknown;
  readonly sessionId?: string;
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

/** Sends commands to the browser or to one page, and reports its events. */
export interface Session {
  send<M extends keyof Commands>(method: M, params?: Commands[M]): Promise<Answers[M]>;
  on<E extends keyof Events>(event: E, listener: (params: Events[E]) => void): void;
}

export interface Connection extends Session {
  session(id: string): Session;
}

/** Speaks the browser's debugging protocol over its two pipes: JSON texts, each ended by a zero byte. */
export function connect(input: Writable, output: Readable): Connection {
  const events = new EventEmitter();
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>();
  let lastId = 0;
  let closed = false;

  const receive = (message: Message) => {
    if (message.id === undefined) {
      events.emit(`${message.sessionId ?? ''} ${message.method}`, message.params);
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) call?.reject(new Error(message.error.message));
    else call?.resolve(message.result);
  };

  let parts: Buffer[] = [];
  output.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      parts.push(data.subarray(start, end));
      const text = Buffer.concat(parts).toString();
      parts = [];
      start = end + 1;
      receive(JSON.parse(text));
    }
    parts.push(data.subarray(start));
  });
  output.on('close', () => {
    closed = true;
    for (const call of waiting.values()) call.reject(new Error('The web view has ended.'));
    waiting.clear();
  });
  // Writing fails if the browser has ended, and the 'close' event above already reports that.
  input.on('error', () => {});

  const session = (sessionId?: string): Session => ({
    send: (method, params) =>
      new Promise((resolve, reject) => {
        if (closed) return reject(new Error('The web view has ended.'));
        lastId += 1;
        waiting.set(lastId, { resolve: resolve as (result: unknown) => void, reject });
        input.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      }),
    on: (event, listener) => {
      events.on(`${sessionId ?? ''} ${event}`, listener);
    },
  });

  return { ...session(), session };
}
