/*
 * Checks that an overlong picture address costs a film or recording request only its picture,
 * while a short address is kept unchanged. The long one has 5022 characters.
 */
import { expect, it } from 'vitest';
import { validateDesktopDownloadEnqueueInput, validateDesktopRecordingStartInput } from './requests';

const about = { referenceId: 'item', providerId: 'p' };
const film = { ...about, mediaKind: 'movie', title: 'Film', sourceUrl: 'http://host/film.mkv' };
const recording = { ...about, playbackSessionId: 'native:1', channelTitle: 'One' };

it.each([
  ['http://host/one.png', 'http://host/one.png'],
  [`data:image/png;base64,${'A'.repeat(5000)}`, null],
])('keeps a title, and its picture unless that is too long', (imageUrl, kept) => {
  // If a validator refused the whole request, this would fail too, because there would be no
  // object to match.
  expect(validateDesktopDownloadEnqueueInput({ ...film, imageUrl })).toMatchObject({ imageUrl: kept });
  expect(validateDesktopRecordingStartInput({ ...recording, imageUrl })).toMatchObject({ imageUrl: kept });
});
