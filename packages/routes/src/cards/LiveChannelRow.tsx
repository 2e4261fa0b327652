/*
 * Draws the content of one row in the list of live channels: the logo, then the current
 * programme's time and progress, the channel's name with its badges, and the programme's title.
 * Without a current programme, both guide parts are left out and the name stands alone. The row is
 * memoized by its props, so a new object for the item or the guide makes it render again, even
 * with equal content.
 */
import { getGuideEntryProgress } from '@qelvo/catalog';
import { type Asset, type GuideEntry, resolvePictureUrl } from '@qelvo/library';
import { TvIcon } from '@qelvo/shell';
import { memo } from 'react';
import { ArtworkImage } from '../artwork/ArtworkImage';
import { formatGuideTimeRange } from '../display/formatters';
import { ProgressLine, ProtectedLockBadge } from './marks';

interface LiveChannelRowProps {
  readonly item: Asset;
  /**
   * An unknown progress counts as 0 here, so the line stays in place, unlike on the guide card.
   */
  readonly currentGuide: GuideEntry | null;
  readonly catchupLabel: string;
}

/** No timer moves the progress bar: it changes only when the row renders again. */
export const LiveChannelRow = memo(function LiveChannelRow(props: LiveChannelRowProps) {
  const { item, currentGuide, catchupLabel } = props;
  const logoUrl = resolvePictureUrl(item.iconUrl);
  return (
    <>
      <span className="app-shell__live-logo">
        {/* Only a channel without a logo gets the icon, not one whose logo can't be loaded. */}
        <ArtworkImage url={logoUrl} type="live" fallback={!logoUrl && <TvIcon name="live" />} />
      </span>
      <span className="app-shell__live-copy">
        {currentGuide && (
          <span className="app-shell__live-guide">
            <span>{formatGuideTimeRange(currentGuide)}</span>
            <ProgressLine progress={getGuideEntryProgress(currentGuide) ?? 0} />
          </span>
        )}
        <span className="app-shell__live-title">
          <span className="app-shell__live-name">{item.name}</span>
          {item.hasCatchup ? <span className="tv-badge">{catchupLabel}</span> : null}
          {item.isProtected && <ProtectedLockBadge />}
        </span>
        {currentGuide && <span className="app-shell__live-programme">{currentGuide.title || '-'}</span>}
      </span>
    </>
  );
});
