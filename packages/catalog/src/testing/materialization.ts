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

/** Makes an empty disk. Its data stays when the program ends, so a later `startRun` finds them again. */
export const createDisk = () => ({
  adapter: { ...createMemoryStorageAdapter(), kind: 'object-database' } as StorageAdapter,
  objectDatabaseFactory: new IDBFactory(),
});

/** Starts the program with the data on `disk`. `changes` replace operations of the panel's client. */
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

/** Lets faked time pass until the work is done. */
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
