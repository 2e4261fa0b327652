import type { CatalogItem, CatalogMaterializationService } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { LibraryDatabase } from '@qelvo/library';
import { type SectionKey, sectionDetails } from '../sections/contracts';
import { mergeCatalogSearchItems, type SearchResults } from './results';

export interface SearchServices {
  readonly library: Pick<LibraryDatabase, 'providers' | 'playlists' | 'assets' | 'series'>;
  readonly catalog: Pick<
    CatalogMaterializationService,
    'ensureProviderPlaylistsImported' | 'searchProviderCatalog'
  >;
}

export interface SearchRequest {
  /** The text to search for, without spaces at its ends. */
  readonly query: string;
  readonly expandedSection: SectionKey | null;
  readonly previewLimit: number;
}

const expandedLimit = 100;
const itemSections = ['series', 'movies', 'liveChannels'] as const;

/**
 * Returns how many hits to ask for. For a preview this is one more than it shows, to find out whether there
 * are more.
 */
const resolveLimit = ({ expandedSection, previewLimit }: SearchRequest, key: SectionKey) =>
  key === expandedSection ? expandedLimit : previewLimit + 1;

/**
 * The library's first search is slow, because it reads all names from the disk. This function runs one early
 * and ignores the result.
 */
export const prepareLibrarySearch = ({ library }: SearchServices, query: string) =>
  Promise.all([library.assets, library.series].map((items) => items.search(query, { limit: 1 })));

/** Returns the first `limit` titles. The library may hold several records of each. */
async function findTitles(
  search: (page: { readonly limit: number }) => Promise<readonly CatalogItem[]>,
  limit: number,
) {
  for (let count = limit; ; count *= 2) {
    const hits = await search({ limit: count });
    const titles = mergeCatalogSearchItems(hits, [], limit);
    if (titles.length === limit || hits.length < count) return titles;
  }
}

/**
 * Calls `show` with the library's hits, and again after each answer of the active provider. Resolves to the
 * complete results, or to null when a part of the search has failed.
 */
export async function performSearch(
  { library, catalog }: SearchServices,
  request: SearchRequest,
  signal: AbortSignal,
  show: (results: SearchResults) => void,
): Promise<SearchResults | null> {
  const { query } = request;
  const limitOf = (key: SectionKey) => resolveLimit(request, key);
  const findPlaylists = () => library.playlists.search(query, { limit: limitOf('playlists') });
  const findAssets = (type: 'movie' | 'live', limit: number) =>
    findTitles((page) => library.assets.search(query, { type, ...page }), limit);

  const [playlists, series, movies, liveChannels] = await Promise.all([
    findPlaylists(),
    findTitles((page) => library.series.search(query, page), limitOf('series')),
    findAssets('movie', limitOf('movies')),
    findAssets('live', limitOf('liveChannels')),
  ]);
  let results: SearchResults = { playlists, series, movies, liveChannels };
  function update(changes: Partial<SearchResults>) {
    signal.throwIfAborted();
    results = { ...results, ...changes };
    show(results);
  }
  update({});

  const provider = await library.providers.getActive();
  if (!provider) return results;

  /** When a step fails, the results of the other steps are kept. */
  const attempt = (step: () => Promise<void>) =>
    step().then(
      () => true,
      (error: unknown) => {
        if (!signal.aborted) warn('Search failed:', error);
        return false;
      },
    );

  const hasCategories = await attempt(async () => {
    await catalog.ensureProviderPlaylistsImported(provider);
    update({ playlists: await findPlaylists() });
  });
  const outcomes = await Promise.all(
    itemSections.map((key) =>
      attempt(async () => {
        const { type } = sectionDetails[key];
        const limit = limitOf(key);
        const hits = await catalog.searchProviderCatalog(provider, { type, query, limit, signal });
        update({ [key]: mergeCatalogSearchItems(results[key], hits, limit) });
      }),
    ),
  );
  return hasCategories && outcomes.every(Boolean) ? results : null;
}
