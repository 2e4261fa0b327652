import 'fake-indexeddb/auto';
import type { Lab } from '@qelvo/lab';
import {
  createJsonLibraryDatabase,
  createMemoryStorageAdapter,
  type LibraryDatabase,
  type Provider,
  type StorageAdapter,
} from '@qelvo/library';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import type { CatalogBrowser } from '../contracts';
import { createM3uCachedCatalogBrowser } from '../m3u/browser';
import { createCatalogMaterializationService } from '../materialization/service';
import { createXtreamRemoteCatalogBrowser } from '../xtream/browser';
import { createProvider } from './provider';

export const createLabProvider = ({ panel }: Lab): Provider =>
  createProvider({ login: panel.username, password: panel.password, xtreamUrl: panel.url });

export const createPlaylistProvider = (url: string): Provider =>
  createProvider({ isXtream: false, url, xtreamUrl: '', login: '', password: '' });

/**
 * Makes empty storage for a test. When `startRun` gets the same disk again, it finds the data of the first
 * run, as after a restart of the app.
 */
export const createDisk = () => ({
  adapter: { ...createMemoryStorageAdapter(), kind: 'object-database' } as StorageAdapter,
  objectDatabaseFactory: new IDBFactory(),
});

/**
 * Creates the library and the catalogue service with the data on `disk`. `changes` replaces functions of the
 * `CatalogBrowser` that asks the Xtream server.
 */
export const startRun = (disk = createDisk(), changes: Partial<CatalogBrowser> = {}, timeoutMs = 30_000) => {
  const database: LibraryDatabase = createJsonLibraryDatabase(disk);
  const browser = { ...createXtreamRemoteCatalogBrowser({ timeoutMs }), ...changes };
  const service = createCatalogMaterializationService({
    adapter: disk.adapter,
    database,
    xtreamBrowser: browser,
    m3uBrowser: createM3uCachedCatalogBrowser({ timeoutMs }),
  });
  return { service, database, browser, disk };
};

/** Advances the faked timers until `work` has ended. */
export const passTime = async <Result>(work: Promise<Result>): Promise<Result> => {
  let isDone = false;
  const finish = () => {
    isDone = true;
  };
  work.then(finish, finish);
  for (let turn = 0; turn < 5000 && !isDone; turn++) {
    await new Promise(setImmediate);
    vi.advanceTimersByTime(100);
  }
  return work;
};
