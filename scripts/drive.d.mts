import type { Page } from 'playwright-core';

export interface DrivenApp {
  readonly page: Page;
  readonly display: string;
  readonly hostPid: number;
  readonly exited: Promise<number | null>;
  output(): string;
  errorOutput(): string;
  goto(hash: string): Promise<void>;
  press(keys: string): Promise<void>;
  /** Ends the process of the page. `page` is then the page that the app has loaded in its place. */
  crashPage(): Promise<void>;
  /** Starts the app again while it runs. Resolves when the second process has ended. */
  startAgain(): Promise<void>;
  picture(file: string): Promise<void>;
  /** Ends all of the app's processes at once, with no time to finish anything. */
  kill(): Promise<void>;
  close(): Promise<void>;
}

/** Returns Playwright's names of the keys in a text such as "Down Down Enter". */
export function parseKeys(keys: string): string[];

export function openApp(options?: {
  readonly profile?: string;
  readonly size?: string;
  readonly hasFrames?: boolean;
  readonly args?: readonly string[];
  readonly env?: Readonly<Record<string, string>>;
  readonly log?: boolean;
  readonly script?: string;
  readonly lab?: { readonly baseUrl: string } | null;
  /** True if the caller has already built the app. Many starts then need only one build. */
  readonly isBuilt?: boolean;
}): Promise<DrivenApp>;
