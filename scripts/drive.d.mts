import type { Page } from 'playwright-core';

export interface DrivenApp {
  readonly page: Page;
  readonly display: string;
  readonly exited: Promise<number | null>;
  output(): string;
  goto(hash: string): Promise<void>;
  press(keys: string): Promise<void>;
  picture(file: string): Promise<void>;
  close(): Promise<void>;
}

export function openApp(options?: {
  readonly profile?: string;
  readonly size?: string;
  readonly args?: readonly string[];
  readonly env?: Readonly<Record<string, string>>;
  readonly log?: boolean;
  readonly script?: string;
}): Promise<DrivenApp>;
