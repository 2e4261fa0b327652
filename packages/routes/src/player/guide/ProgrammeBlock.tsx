/*
 * Shows the title, the times and the progress of the programme on air, or a note that there is no
 * data.
 */
import { getGuideEntryProgress } from '@qelvo/catalog';
import type { Translator } from '@qelvo/i18n';
import type { GuideEntry } from '@qelvo/library';
import { ProgressLine } from '../../cards/marks';
import { formatGuideTimeRange } from '../../display/formatters';

interface ProgrammeBlockProps {
  /**
   * Null brings up the note. A programme with an empty title still gets its block, with "-" as the
   * title.
   */
  readonly programme: GuideEntry | null;
  readonly t: Translator;
}

/** The channel's current programme, shown below the channel's name. */
export function ProgrammeBlock({ programme, t }: ProgrammeBlockProps) {
  if (!programme) return <p className="app-playback__context">{t('tv.playback.epg.unavailable')}</p>;
  return (
    <div className="app-playback__programme">
      <strong>{programme.title || '-'}</strong>
      <span>{formatGuideTimeRange(programme)}</span>
      <ProgressLine progress={getGuideEntryProgress(programme) ?? 0} />
    </div>
  );
}
