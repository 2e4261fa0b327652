import type { ImportStage } from '@qelvo/catalog';
import type { MessageKey } from '@qelvo/i18n';

/**
 * The stages of a backup, then those of a restore, both in order. Each has the key of the text that names it.
 */
const stageLabels = {
  'backup-collecting': 'backup.creating',
  'backup-encoding': 'backup.encoding',
  'backup-uploading': 'backup.gdrive.uploading',
  'backup-complete': 'backup.gdrive.success',

  'restore-downloading': 'backup.gdrive.downloading',
  'restore-decoding': 'backup.decoding',
  'restore-writing': 'backup.restoring',
  'restore-providers': 'backup.restoringProviders',
  'restore-catalog': 'backup.reimporting',
  'restore-favorites': 'backup.restoringFavorites',
  'restore-complete': 'backup.restoreSuccess',
} as const satisfies Record<string, MessageKey>;

export type DriveSyncStage = keyof typeof stageLabels;

/** After these stages, the backup is being uploaded or the library replaced. */
const cancellableStages: readonly DriveSyncStage[] = [
  'backup-collecting',
  'backup-encoding',
  'restore-downloading',
  'restore-decoding',
];

export interface DriveSyncProgress {
  readonly stage: DriveSyncStage;
  /** The number of this stage among the `total` stages, counted from 1. */
  readonly current: number;
  readonly total: number;
  readonly labelKey: MessageKey;
  readonly isCancellable: boolean;
  readonly complete: boolean;
}

/**
 * Reported with the stage "restore-catalog": the provider whose catalogue is being imported, and the stage of
 * that import.
 */
export interface CatalogDetail {
  readonly providerName: string;
  readonly stage?: ImportStage;
}

export type ReportStage = (stage: DriveSyncStage, detail?: CatalogDetail) => void;

export const isBackupStage = (stage: string): boolean => stage.startsWith('backup-');

export function resolveDriveSyncProgress(stage: DriveSyncStage): DriveSyncProgress {
  const stages = Object.keys(stageLabels).filter((other) => isBackupStage(other) === isBackupStage(stage));
  const current = stages.indexOf(stage) + 1;
  const total = stages.length;
  const isCancellable = cancellableStages.includes(stage);
  return { stage, current, total, labelKey: stageLabels[stage], isCancellable, complete: current === total };
}

/** The texts for the import stages that fetch categories. Other stages have no text here. */
export const catalogStageLabels: Readonly<Partial<Record<ImportStage, MessageKey>>> = {
  'fetching-live-categories': 'sidebar.category.liveTV',
  'fetching-movie-categories': 'sidebar.category.movies',
  'fetching-series-categories': 'sidebar.category.series',
};

/** Reports a stage, and gives the page time to show it before the stage's work begins. */
export function enterStage(
  report: ReportStage,
  stage: DriveSyncStage,
  detail?: CatalogDetail,
): Promise<void> {
  report(stage, detail);
  return new Promise((resolve) => setTimeout(resolve));
}
