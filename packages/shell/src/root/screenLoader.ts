import type { ComponentType } from 'react';

/** The code of a screen, fetched when it is first needed. */
export interface ScreenLoader<Props> {
  /** The screen, once its code is here. */
  current(): ComponentType<Props> | null;
  /** Fetches the code once; after a failure it may be asked again. */
  load(): Promise<void>;
}

export function createScreenLoader<Props>(
  fetchScreen: () => Promise<ComponentType<Props>>,
): ScreenLoader<Props> {
  let screen: ComponentType<Props> | null = null;
  let loading: Promise<void> | null = null;

  async function load() {
    try {
      screen = await fetchScreen();
    } finally {
      loading = null;
    }
  }

  return {
    current: () => screen,
    load() {
      if (screen) return Promise.resolve();
      loading ??= load();
      return loading;
    },
  };
}
