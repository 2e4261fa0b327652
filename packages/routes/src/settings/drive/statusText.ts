import { type CatalogDetail, catalogStageLabels } from '@qelvo/backup';
import { fillText, type Translator } from '@qelvo/i18n';
import type { DriveStatus } from './state';

function describeDetail({ providerName, stage }: CatalogDetail, t: Translator): string {
  const labelKey = stage && catalogStageLabels[stage];
  return labelKey ? t(labelKey) : providerName.trim();
}

/** Returns a text such as "Re-importing Live TV…". */
export const formatDriveStatus = ({ labelKey, detail }: DriveStatus, t: Translator): string =>
  fillText(t(labelKey), [(detail && describeDetail(detail, t)) || t('backup.gdrive.title')]);
