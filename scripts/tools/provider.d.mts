import type { DrivenApp } from '../drive.mjs';

type App = Pick<DrivenApp, 'page' | 'goto'>;

export function importProvider(
  app: App,
  account: {
    readonly url: string;
    readonly username: string;
    readonly password: string;
    readonly name?: string;
  },
): Promise<void>;
export function importPlaylist(
  app: App,
  playlist: { readonly url: string; readonly name?: string },
): Promise<void>;
