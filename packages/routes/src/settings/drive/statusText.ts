import { type CatalogDetail, resolveDriveCatalogProgress } from '@qelvo/backup';
import { fillText, type Translator } from '@qelvo/i18n';
import type { DriveStatus } from './state';

function describeDetail({ providerName, stage }: CatalogDetail, t: Translator): string {
  if (!stage) return providerName.trim();
  const { current, total, detailKey } = resolveDriveCatalogProgress(stage);
  return `${detailKey ? t(detailKey) : providerName} (${current}/${total})`.trim();
}

/** Such as "Re-importing Live TV (2/6)…". */
export const formatDriveStatus = ({ labelKey, detail }: DriveStatus, t: Translator): string =>
  fillText(t(labelKey), [(detail && describeDetail(detail, t)) || t('backup.gdrive.title')]);
