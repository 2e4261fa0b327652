/*
 * Maps each stage of a catalogue import to its message and to its share of the progress bar, so
 * that both come from one table.
 */
import type { ImportStage } from '@qelvo/catalog';
import type { MessageKey } from '@qelvo/i18n';

/**
 * The `Record` type makes a new stage without an entry a compile error. The shares rise from stage
 * to stage, and `complete` alone has 1, the value at which the operation's toast takes its success
 * tone.
 */
const stages: Readonly<Record<ImportStage, readonly [messageKey: MessageKey, progress: number]>> = {
  preparing: ['provider.import.preparing', 0.05],
  'fetching-live-categories': ['provider.import.categories.live', 0.1],
  'fetching-movie-categories': ['provider.import.categories.movie', 0.2],
  'fetching-series-categories': ['provider.import.categories.series', 0.3],
  'saving-library': ['provider.import.saving.library', 0.35],
  'fetching-live-items': ['provider.import.fetching.live', 0.45],
  'saving-live-items': ['provider.import.saving.live', 0.55],
  'fetching-movie-items': ['provider.import.fetching.vod', 0.65],
  'saving-movie-items': ['provider.import.saving.vod', 0.75],
  'fetching-series-items': ['provider.import.fetching.seriesList', 0.85],
  'saving-series-items': ['provider.import.saving.series', 0.95],
  complete: ['provider.import.complete', 1],
};

export const resolveProviderImportProgressMessageKey = (stage: ImportStage) => stages[stage][0];
export const resolveProviderImportProgressValue = (stage: ImportStage) => stages[stage][1];
