/*
 * Checks how cues are sorted, ended, escaped and printed as WebVTT, and that the blob URL serves
 * the same text.
 */
import { expect, it } from 'vitest';
import { buildSubtitleContents } from './results';

it('repairs the ends of cues and writes a document that no text can break', async () => {
  // The cue at -5 first gets the end 4995, which the next start cuts to 1999.9. Equal starts
  // shorten nothing.
  const [content] = buildSubtitleContents(
    { index: 3, language: null, label: null, codec: null },
    [
      { startMs: 360_000_000, endMs: 3000, text: 'last' },
      { startMs: -5, endMs: -5, text: 'a\n\nb --> c' },
      { startMs: 1999.9, endMs: 9000, text: 'long' },
      { startMs: 1999.9, endMs: 2200, text: 'short' },
    ],
    true,
  );
  const document = `WEBVTT

00:00:00.000 --> 00:00:01.999
a
b --&gt; c

00:00:01.999 --> 00:00:09.000
long

00:00:01.999 --> 00:00:02.200
short

100:00:00.000 --> 100:00:05.000
last
`;
  expect(content?.webvttText).toBe(document);
  expect(await (await fetch(content?.webvttBlobUrl ?? '')).text()).toBe(document);
});
