/**
 * Runs in the page before the bridge script (desktop/bridge). That script imports `electron`, and gets an
 * imitation of it from here.
 */
import { type HostMessage, hostBindingName, type PageMessage, pageReceiverName } from '../messages';
import { decode, encode } from '../wire';
import { createGuards } from './guards';
import { createIpcRenderer } from './ipcRenderer';
import { setSeeThrough } from './seeThrough';

type Post = (text: string) => void;

/**
 * The function is read before its property is deleted, so a second call would find nothing. From
 * then on, messages leave through the reference kept in `post`.
 */
function takeBinding(): Post {
  const post = Reflect.get(window, hostBindingName) as Post;
  Reflect.deleteProperty(window, hostBindingName);
  return post;
}

const post = takeBinding();
const send = (message: PageMessage) => post(encode(message));
const ipc = createIpcRenderer(send);
const guards = createGuards(send);

// `defineProperty` makes the receiver read-only and not removable by default, so other scripts in
// the page can't replace it.
Object.defineProperty(window, pageReceiverName, {
  value: (text: string) => {
    const message = decode(text) as HostMessage;
    if (message.kind === 'guards') guards.set(message.guards);
    else if (message.kind === 'release-key') guards.releaseKey();
    else if (message.kind === 'see-through') setSeeThrough(message.isEnabled);
    else ipc.receive(message);
  },
});

export const electron = {
  ipcRenderer: ipc.ipcRenderer,
  contextBridge: {
    exposeInMainWorld(name: string, value: unknown) {
      // Exposing the same name twice throws. The freeze covers the top level of the value, not
      // objects nested in it.
      Object.defineProperty(window, name, { value: Object.freeze(value), enumerable: true });
    },
  },
};
