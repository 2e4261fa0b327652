/*
 * Runs small WebVTT, SRT, ASS and TTML texts through the parser and compares times in milliseconds
 * and cleaned texts. The second test covers how the format is chosen.
 */
import { expect, it } from 'vitest';
import { parseExternalSubtitleText } from './externalSubtitles';

const ttml = (paragraphs: string) => `<?xml version="1.0"?><tt xmlns="x"><body>${paragraphs}</body></tt>`;
const dialogue = (text: string) => `[Events]\nDialogue: 0,0:00:01.00,0:00:02.50,Default,,0,0,0,,${text}`;

// An empty list means that each cue was dropped: its end equals its start, its text is empty
// without tags, or a time can't be read. In the frames case, "25f" is unreadable as an end, and
// `dur` doesn't replace it; as a duration it counts as 0, so the end equals the start.
it.each<[string, string, Array<[number, number, string]>]>([
  [
    'a mark and CR LF',
    '\uFEFF1\r\n1:02:03,5 --> 1:02:04,000\r\nA \r\n b\r\n',
    [[3_723_500, 3_724_000, 'A\nb']],
  ],
  [
    'a header with no gap',
    'WEBVTT\n00:01.000 --> 00:02.000 line:0\n&lt;i&gt;<br/>b',
    [[1000, 2000, '<i>\nb']],
  ],
  ['cues of no use', '00:02 --> 00:02\na\n\n00:01 --> 00:02\n<i></i>\n\n5 --> 00:09\nb\n\nNOTE c', []],
  ['ASS', dialogue(String.raw`{\i1}Hi, there\Nmy\hfriend {`), [[1000, 2500, 'Hi, there\nmy friend {']]],
  ['an ASS drawing', dialogue(String.raw`{\pos(1,2)\p1}m 0 0 l 9 9{\p0}Sign`), [[1000, 2500, 'Sign']]],
  ['ASS without a text', '[Events]\nComment: 0,0:01,0:02,,,,,,,a\nDialogue: 0,0:01,0:02,,,,,,b', []],
  [
    'TTML',
    ttml(
      `<pre>x</pre><p begin="1.5s" dur="2s">Hi<br/>\tthere</p><P tts:end="9s" begin='-1s' end="00:01"><span>b</span></P>`,
    ),
    [
      [1500, 3500, 'Hi\nthere'],
      [-1000, 1000, 'b'],
    ],
  ],
  [
    'TTML with times in frames',
    ttml('<p begin="1s" end="25f" dur="1s">a</p><p begin="1s" dur="25f">b</p>'),
    [],
  ],
])('reads %s', (_name, source, expected) => {
  expect(parseExternalSubtitleText(source).map((cue) => [cue.startMs, cue.endMs, cue.text])).toEqual(
    expected,
  );
});

it.each([
  [{ contentType: 'application/ttml+xml', sourceUrl: 'http://a/b.ass' }, 'ttml'],
  [{ sourceUrl: 'http://a/b.XML?lang=en' }, 'ttml'],
  [{ contentType: 'text/x-ssa' }, 'ass'],
  [{ sourceUrl: 'http://a/b.ass#x' }, 'ass'],
  [{ contentType: 'text/plain', sourceUrl: 'http://a/b.xml.srt' }, 'srt'],
])('chooses the format by %j', (options, expected) => {
  // All three parsers find exactly one cue in this text, and its word names the parser that ran.
  const source = '<p begin="1s" end="2s">ttml</p>\nDialogue: 0,0:01,0:02,,,,,,,ass\n\n00:01 --> 00:02\nsrt';
  expect(parseExternalSubtitleText(source, options)).toMatchObject([{ text: expected }]);
});
