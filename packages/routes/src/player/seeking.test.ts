import { expect, it } from 'vitest';
import { resolvePlaybackPointerSeekTarget } from './seeking';

it.each([
  { name: 'the middle', clientX: 300, duration: 3600, expected: { targetTime: 1800, deltaSeconds: 1740 } },
  { name: 'before the track', clientX: 5, duration: 3600, expected: { targetTime: 0, deltaSeconds: -60 } },
  { name: 'past its end', clientX: 999, duration: 3600, expected: { targetTime: 3600, deltaSeconds: 3540 } },
  { name: 'a film of unknown length', clientX: 300, duration: null, expected: null },
])('a press on $name', ({ clientX, duration, expected }) => {
  const track = { trackLeft: 100, trackWidth: 400, currentTime: 60 };
  expect(resolvePlaybackPointerSeekTarget({ ...track, clientX, duration })).toEqual(expected);
});
