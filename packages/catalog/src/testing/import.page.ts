import { createJsonLibraryDatabase, createMemoryStorageAdapter } from '@qelvo/library';
import { createCatalogMaterializationService } from '../materialization/service';
import { createXtreamRemoteCatalogBrowser } from '../xtream/browser';
import { measureBarePuts } from './barePuts';
import { createProvider } from './provider';

const libraryName = 'library';

const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;

/** Calls `read` again and again until the work is done. Resolves to the time that the slowest call took. */
const watchReader = async (work: Promise<unknown>, read: () => Promise<unknown>) => {
  let isOver = false;
  const end = work.finally(() => {
    isOver = true;
  });
  let longestMs = 0;
  while (!isOver) {
    const start = performance.now();
    await read();
    longestMs = Math.max(longestMs, performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  await end;
  return longestMs;
};

/**
 * Measures how long it takes to import an Xtream catalogue, to update it and to remove it. `answers` holds
 * the server's answers, by the parameter `action` of the request.
 */
export default async (answers: Readonly<Record<string, string>>) => {
  // The id is as long as a real one, because it is part of every key in every index.
  const provider = createProvider({ id: crypto.randomUUID() });
  const adapter = { ...createMemoryStorageAdapter(), kind: 'object-database' as const };
  const database = createJsonLibraryDatabase({ adapter, objectDatabaseName: libraryName });
  const { libraryStore } = database;
  let writingMs = 0;
  const timed =
    <Input extends unknown[], Result>(write: (...input: Input) => Promise<Result>) =>
    async (...input: Input) => {
      const start = performance.now();
      const result = await write(...input);
      writingMs += performance.now() - start;
      return result;
    };
  // The answers aren't fetched over the network here. The tool that controls this browser would decode each
  // of them on the page's thread, and that would slow down the import.
  const bodies = new Map(Object.entries(answers).map(([action, text]) => [action, new Blob([text])]));
  const browser = createXtreamRemoteCatalogBrowser({
    fetchImpl: async (url) => new Response(bodies.get(new URL(url).searchParams.get('action') ?? '')),
  });
  const service = createCatalogMaterializationService({
    adapter,
    database: {
      ...database,
      libraryStore: {
        ...libraryStore,
        upsertPlaylists: timed(libraryStore.upsertPlaylists),
        replaceAssetsForProviderAndType: timed(libraryStore.replaceAssetsForProviderAndType),
        replaceSeriesForProvider: timed(libraryStore.replaceSeriesForProvider),
      },
    },
    xtreamBrowser: browser,
    m3uBrowser: browser,
  });

  const tasks: { readonly stage: string; readonly ms: number }[] = [];
  let stage = '';
  // The browser reports every task of the page's thread that takes longer than 50 ms.
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) tasks.push({ stage, ms: duration });
  });
  observer.observe({ type: 'longtask' });

  const importCatalog = () =>
    service.syncProviderCatalog(provider, {
      onProgress: (progress) => {
        stage = progress.stage;
      },
    });
  const runs = {
    'first import': importCatalog,
    update: importCatalog,
    removal: () => service.clearProvider(provider.id),
  };

  const rows = [];
  let barePutsMs: number | undefined;
  for (const [name, run] of Object.entries(runs)) {
    // Waits until the long tasks from before this run are reported, so that they don't count.
    await new Promise((resolve) => setTimeout(resolve, 200));
    tasks.length = 0;
    writingMs = 0;
    stage = name;
    const start = performance.now();
    const work = run();
    const longestWaitMs = await watchReader(work, () => database.assets.listByPlaylist('favourites'));
    const totalMs = performance.now() - start;
    const longest = tasks.toSorted((left, right) => right.ms - left.ms)[0];
    const taskCount = tasks.length;
    barePutsMs ??= await measureBarePuts(libraryName);
    rows.push({
      run: name,
      total: seconds(totalMs),
      'times bare puts of the rows': Number((totalMs / barePutsMs).toFixed(2)),
      'library writes': `${Math.round((100 * writingMs) / totalMs)} %`,
      'longest wait of a reader': seconds(longestWaitMs),
      'tasks over 50 ms': taskCount,
      longest: longest ? `${Math.round(longest.ms)} ms while ${longest.stage}` : '-',
    });
  }
  return rows;
};
