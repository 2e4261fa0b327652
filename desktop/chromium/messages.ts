/**
 * The messages between the page and the host (the app's main process) when Chromium replaces Electron.
 * `wire.ts` turns each message into a text.
 */

/**
 * The name of the function that the page calls to send a message to the host. `page/index.ts` removes this
 * function from `window` before other scripts run.
 */
export const hostBindingName = 'qelvoToHost';
/** The name of the function that the host calls in the page to send it a message. */
export const pageReceiverName = 'qelvoFromHost';

export type PageMessage =
  | { readonly kind: 'invoke'; readonly id: number; readonly channel: string; readonly values: unknown[] }
  | { readonly kind: 'key'; readonly key: HeldKey }
  | { readonly kind: 'close' };

export type HostMessage =
  | { readonly kind: 'answer'; readonly id: number; readonly value: unknown }
  | { readonly kind: 'failure'; readonly id: number; readonly message: string }
  | { readonly kind: 'event'; readonly channel: string; readonly values: unknown[] }
  | { readonly kind: 'guards'; readonly guards: Guards }
  | { readonly kind: 'release-key' }
  | { readonly kind: 'see-through'; readonly isEnabled: boolean };

/**
 * What the page must ask the host about before it happens: closing the window (`close`) and certain key
 * presses (`keys`).
 */
export interface Guards {
  readonly close: boolean;
  readonly keys: boolean;
}

/** A key press that waits for the host's decision. */
export interface HeldKey {
  readonly key: string;
  readonly code: string;
  readonly keyCode: number;
  readonly shift: boolean;
  readonly control: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
  readonly isAutoRepeat: boolean;
}

/** The part of Electron's `process` object that the bridge script gets. */
export interface PageProcess {
  readonly argv: readonly string[];
  readonly env: Readonly<Record<string, string | undefined>>;
  readonly platform: string;
}
