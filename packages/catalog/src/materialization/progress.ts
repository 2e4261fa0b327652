import type { ContentType } from '@qelvo/library';

export const stageNames = { live: 'live', movie: 'movie', serie: 'series' } as const;
type StageName = (typeof stageNames)[ContentType];

export type ImportStage =
  | 'preparing'
  | `fetching-${StageName}-categories`
  | 'saving-library'
  | `fetching-${StageName}-items`
  | `saving-${StageName}-items`
  | 'complete';

export interface ImportProgressSnapshot {
  readonly stage: ImportStage;
  readonly providerId: string;
}

export interface ImportOptions {
  readonly onProgress?: (snapshot: ImportProgressSnapshot) => void;
}

export type Report = (stage: ImportStage) => void;

export const createReport =
  (providerId: string, options?: ImportOptions): Report =>
  (stage) =>
    options?.onProgress?.({ stage, providerId });
