/*
 * Draws one programme of the guide as a card with a label, title and time range, plus a
 * description if there is one. Only the current programme can have a progress line.
 */
import { getGuideEntryProgress } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';
import { Pill } from '@qelvo/shell';
import { formatGuideTimeRange } from '../display/formatters';
import { ProgressLine } from './marks';

interface GuideCardProps {
  readonly label: string;
  readonly guide: GuideEntry;
  readonly isCurrent: boolean;
}

export function GuideCard({ label, guide, isCurrent }: GuideCardProps) {
  // Null leaves the line out, while a progress of 0 still draws it.
  const progress = isCurrent ? getGuideEntryProgress(guide) : null;
  return (
    <article className="app-shell__guide-card">
      <Pill tone={isCurrent ? 'accent' : 'muted'}>{label}</Pill>
      <h3>{guide.title || '-'}</h3>
      <p className="tv-tabular">{formatGuideTimeRange(guide)}</p>
      {guide.description && <p className="tv-note">{guide.description}</p>}
      {progress !== null && <ProgressLine progress={progress} />}
    </article>
  );
}
