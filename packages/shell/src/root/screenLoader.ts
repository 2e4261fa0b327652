import type { ComponentType } from 'react';

/** Loads a screen's code when the screen is first needed. */
export interface ScreenLoader<Props> {
  /** Returns the screen, or null until its code is loaded. */
  current(): ComponentType<Props> | null;
  /** Loads the code once. After a failure, the next call tries again. */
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
