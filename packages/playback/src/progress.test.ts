import type { SavedReference } from '@qelvo/library';
import { describe, expect, it } from 'vitest';
import {
  applyPlaybackProgress,
  clampPlaybackPosition,
  formatPlaybackClock,
  isPlaybackComplete,
} from './progress';

describe('playback progress', () => {
  it.each([
    { currentTime: 3585, duration: 3600, isComplete: true },
    { currentTime: 3584, duration: 3600, isComplete: false },
    { currentTime: 1, duration: 10, isComplete: true },
    { currentTime: 0.7, duration: 10, isComplete: false },
    { currentTime: 5000, duration: null, isComplete: false },
  ])('$currentTime of $duration is complete: $isComplete', ({ isComplete, ...times }) => {
    expect(isPlaybackComplete(times)).toBe(isComplete);
  });

  it('forgets the position of a film that was watched whole, but not because of a short notice', () => {
    const reference = { id: 'a', playbackPosition: 3000, playbackDuration: 3600 } as SavedReference;
    const store = (currentTime: number, duration: number) => {
      const { playbackPosition, playbackDuration } = applyPlaybackProgress(reference, {
        currentTime,
        duration,
      });
      return [playbackPosition, playbackDuration];
    };
    expect([store(61.5, 3600.4), store(3590, 3600.4), store(5, 5), store(2400, 2400)]).toEqual([
      [61, 3600],
      [null, 3600],
      [3000, 3600],
      // The provider has replaced the film by a shorter version.
      [null, 2400],
    ]);
  });

  it('seeks within the media', () => {
    expect([150, -10, 42.8].map((target) => clampPlaybackPosition(100, target))).toEqual([99, 0, 42]);
    expect(clampPlaybackPosition(null, 5000.2)).toBe(5000);
  });

  it('shows clocks', () => {
    expect([null, 59.9, 61, 3907, 360000].map(formatPlaybackClock)).toEqual([
      '0:00',
      '0:59',
      '1:01',
      '1:05:07',
      '100:00:00',
    ]);
  });
});
