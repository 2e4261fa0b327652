import type { Asset, ContentType } from '@qelvo/library';
import { createAsset } from '@qelvo/library/testing';
import { onAppEvent } from '@qelvo/shell';
import { onTestFinished } from 'vitest';

/** Creates assets with the ids "a1", "a2" and so on, in this order. */
export const createAssets = (count: number, type: ContentType = 'live', fields: Partial<Asset> = {}) =>
  Array.from({ length: count }, (_, index) =>
    createAsset({ id: `a${index + 1}`, sort: index + 1, type, ...fields }),
  );

/** The texts of the toasts that this test shows from now on. */
export function recordToasts() {
  const messages: (string | undefined)[] = [];
  onTestFinished(onAppEvent('qelvo:toast', (toast) => messages.push(toast?.message)));
  return messages;
}

/** `ask` returns a promise that is pending until the test calls `give`. */
export function createLateAnswer<Value>() {
  let give: (value: Value) => void = () => {};
  const promise = new Promise<Value>((resolve) => {
    give = resolve;
  });
  return { ask: () => promise, give };
}
