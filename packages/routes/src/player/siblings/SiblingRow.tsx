import { resolvePictureUrl } from '@qelvo/library';
import { ArtworkImage } from '../../artwork/ArtworkImage';
import { ProgressLine } from '../../cards/marks';
import type { PlaybackSiblingItem } from './siblingItems';
import { rowHeight } from './useRowsInView';

interface SiblingRowProps {
  readonly item: PlaybackSiblingItem;
  readonly row: number;
  readonly fallbackImageUrl: string | null;
  readonly isCurrent: boolean;
  readonly isFocused: boolean;
  readonly onFocus: () => void;
  readonly onPress: () => void;
}

export const focusedRowClass = 'app-playback__siblings-item--focused';

export function SiblingRow(props: SiblingRowProps) {
  const { item, row, fallbackImageUrl, isCurrent, isFocused, onFocus, onPress } = props;
  const { imageUrl, routeType } = item.reference;
  const classes = [
    'app-playback__siblings-item',
    isCurrent && 'app-playback__siblings-item--current',
    isFocused && focusedRowClass,
  ];
  return (
    <button
      type="button"
      className={classes.filter(Boolean).join(' ')}
      style={{ top: row * rowHeight, height: rowHeight }}
      tabIndex={isFocused ? 0 : -1}
      aria-current={isCurrent}
      data-playback-sibling-id={item.id}
      onFocus={onFocus}
      onClick={onPress}
    >
      <span
        className={`app-playback__siblings-art${routeType === 'live' ? ' app-playback__siblings-art--live' : ''}`}
      >
        <ArtworkImage url={resolvePictureUrl(imageUrl ?? fallbackImageUrl)} type={routeType} />
      </span>
      <span className="app-playback__siblings-copy">
        <strong>{item.title}</strong>
        {item.subtitle && <span>{item.subtitle}</span>}
        {item.progressRatio > 0 && <ProgressLine progress={item.progressRatio} />}
      </span>
    </button>
  );
}
