/*
 * Types for adding providers through the app's own page, where only `startProviderImport` resolves
 * before the import has ended.
 */
import type { DrivenApp } from '../drive.mjs';

type App = Pick<DrivenApp, 'page' | 'goto'>;

interface Account {
  readonly url: string;
  readonly username: string;
  readonly password: string;
  readonly name?: string;
}

export function startProviderImport(app: App, account: Account): Promise<void>;
export function importProvider(app: App, account: Account): Promise<void>;
export function importPlaylist(
  app: App,
  playlist: { readonly url: string; readonly name?: string },
): Promise<void>;
