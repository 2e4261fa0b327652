import type { SubtitleCue } from '../contracts';
import {
  assDialogueTextField,
  cleanSubtitleText,
  isAssDialogueLine,
  normalizeAssText,
  splitLines,
} from './markup';
import { parseClockTimestamp, parseTtmlTimestamp } from './timestamps';

const arrow = '-->';

/** The one cue, or none when its times or its text are of no use. */
function toCues(startMs: number | null, endMs: number | null, markup: string): SubtitleCue[] {
  const text = cleanSubtitleText(markup);
  return startMs !== null && endMs !== null && endMs > startMs && text ? [{ startMs, endMs, text }] : [];
}

const parseWebVttOrSrtCues = (text: string) =>
  text.split(/\n{2,}/).flatMap((block) => {
    const lines = block.split('\n').map((line) => line.trimEnd());
    const timingLine = lines.findIndex((line) => line.includes(arrow));
    if (timingLine < 0) return [];
    const [start = '', rest = ''] = lines[timingLine]?.split(arrow, 2) ?? [];
    const [end = ''] = rest.trim().split(/\s/, 1);
    return toCues(
      parseClockTimestamp(start),
      parseClockTimestamp(end),
      lines.slice(timingLine + 1).join('\n'),
    );
  });

const parseAssCues = (text: string) =>
  text
    .split('\n')
    .filter(isAssDialogueLine)
    .flatMap((line) => {
      const fields = line.split(',');
      const [, start = '', end = ''] = fields;
      const markup = normalizeAssText(fields.slice(assDialogueTextField).join(','));
      return toCues(parseClockTimestamp(start), parseClockTimestamp(end), markup);
    });

const readXmlAttribute = (attributes: string, name: string) =>
  new RegExp(`(?:^|\\s)${name}\\s*=\\s*["']([^"']+)["']`, 'i').exec(attributes)?.[1];

function readTtmlTimes(attributes: string): [startMs: number | null, endMs: number | null] {
  const [begin, end, duration] = ['begin', 'end', 'dur'].map((name) => readXmlAttribute(attributes, name));
  const startMs = parseTtmlTimestamp(begin ?? '');
  if (end) return [startMs, parseTtmlTimestamp(end)];
  return [startMs, (startMs ?? 0) + (parseTtmlTimestamp(duration ?? '') ?? 0)];
}

/** Cut at the closing tags first: a search from each opening tag would take ages in a text that closes none. */
const parseTtmlCues = (text: string) =>
  text
    .split(/<\/p>/i)
    .slice(0, -1)
    .flatMap((piece) => {
      const tagStart = piece.search(/<p\b/i);
      const tagEnd = tagStart < 0 ? -1 : piece.indexOf('>', tagStart);
      if (tagEnd < 0) return [];
      return toCues(...readTtmlTimes(piece.slice(tagStart, tagEnd)), piece.slice(tagEnd + 1));
    });

/** Each format is known by its content type, its address or its text. The first that fits is taken. */
const formats = [
  { type: /ttml|xml/i, address: /\.(?:ttml|dfxp|xml)(?:$|[?#])/i, text: /<tt[\s>]/i, parse: parseTtmlCues },
  {
    type: /ssa|ass/i,
    address: /\.(?:ssa|ass)(?:$|[?#])/i,
    text: /^[ \t]*\[(?:script info|events)\]/im,
    parse: parseAssCues,
  },
];

/** The cues of a WebVTT, SRT, ASS, SSA or TTML file, in the file's order. What can't be read is left out. */
export function parseExternalSubtitleText(
  sourceText: string,
  { contentType, sourceUrl }: { readonly contentType?: string | null; readonly sourceUrl?: string } = {},
): SubtitleCue[] {
  // A byte-order mark counts as white space.
  const text = splitLines(sourceText.trim()).join('\n');
  const format = formats.find(
    (signs) =>
      signs.type.test(contentType ?? '') || signs.address.test(sourceUrl ?? '') || signs.text.test(text),
  );
  return (format?.parse ?? parseWebVttOrSrtCues)(text);
}
