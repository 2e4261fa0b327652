/*
 * Splits the channels into blocks of `rowsPerBlock` rows and draws a `GuideRow` for each channel.
 * `findCell` counts children through this nesting of one outer element, blocks and rows, so
 * another wrapper between them would break it.
 */
import type { Asset } from '@qelvo/library';
import { memo } from 'react';
import { rowsPerBlock } from './cells';
import { GuideRow, type GuideRowStores } from './GuideRow';
import { CH_HEIGHT } from './geometry';

interface GuideRowsProps extends GuideRowStores {
  readonly channels: readonly Asset[];
}

export const GuideRows = memo(function GuideRows({ channels, ...stores }: GuideRowsProps) {
  const firstRows = Array.from(
    { length: Math.ceil(channels.length / rowsPerBlock) },
    (_, at) => at * rowsPerBlock,
  );
  return (
    <div>
      {firstRows.map((first) => {
        // With 23 channels the last block starts at row 20 and has 3 rows, so it is 216 pixels
        // high.
        const block = channels.slice(first, first + rowsPerBlock);
        return (
          <div key={first} className="tv-guide__block" style={{ height: block.length * CH_HEIGHT }}>
            {block.map((channel, at) => (
              <GuideRow key={channel.id} channel={channel} row={first + at} {...stores} />
            ))}
          </div>
        );
      })}
    </div>
  );
});
