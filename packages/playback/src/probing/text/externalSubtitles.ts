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

/** Adds a cue to `cues`, but only if it has valid times and a text. */
function pushCue(cues: SubtitleCue[], startMs: number | null, endMs: number | null, markup: string) {
  const text = cleanSubtitleText(markup);
  if (startMs !== null && endMs !== null && endMs > startMs && text) cues.push({ startMs, endMs, text });
}

function parseWebVttOrSrtCues(text: string) {
  const cues: SubtitleCue[] = [];
  for (const block of text.split(/\n{2,}/)) {
    const lines = block.split('\n').map((line) => line.trimEnd());
    const timingLine = lines.findIndex((line) => line.includes(arrow));
    if (timingLine < 0) continue;
    const [start = '', rest = ''] = lines[timingLine]?.split(arrow, 2) ?? [];
    const [end = ''] = rest.trim().split(/\s/, 1);
    const markup = lines.slice(timingLine + 1).join('\n');
    pushCue(cues, parseClockTimestamp(start), parseClockTimestamp(end), markup);
  }
  return cues;
}

function parseAssCues(text: string) {
  const cues: SubtitleCue[] = [];
  for (const line of text.split('\n').filter(isAssDialogueLine)) {
    const fields = line.split(',');
    const [, start = '', end = ''] = fields;
    const markup = normalizeAssText(fields.slice(assDialogueTextField).join(','));
    pushCue(cues, parseClockTimestamp(start), parseClockTimestamp(end), markup);
  }
  return cues;
}

const readXmlAttribute = (attributes: string, name: string) =>
  new RegExp(`(?:^|\\s)${name}\\s*=\\s*["']([^"']+)["']`, 'i').exec(attributes)?.[1];

function readTtmlTimes(attributes: string): [startMs: number | null, endMs: number | null] {
  const [begin, end, duration] = ['begin', 'end', 'dur'].map((name) => readXmlAttribute(attributes, name));
  const startMs = parseTtmlTimestamp(begin ?? '');
  if (end) return [startMs, parseTtmlTimestamp(end)];
  return [startMs, (startMs ?? 0) + (parseTtmlTimestamp(duration ?? '') ?? 0)];
}

/**
 * Splits the text at its closing tags. A search from each opening tag would take very long in a text that has
 * no closing tags.
 */
function parseTtmlCues(text: string) {
  const cues: SubtitleCue[] = [];
  for (const piece of text.split(/<\/p>/i).slice(0, -1)) {
    const tagStart = piece.search(/<p\b/i);
    const tagEnd = tagStart < 0 ? -1 : piece.indexOf('>', tagStart);
    if (tagEnd >= 0) pushCue(cues, ...readTtmlTimes(piece.slice(tagStart, tagEnd)), piece.slice(tagEnd + 1));
  }
  return cues;
}

/** A format is recognised by its content type, its URL or its text. The first format that matches is used. */
const formats = [
  { type: /ttml|xml/i, address: /\.(?:ttml|dfxp|xml)(?:$|[?#])/i, text: /<tt[\s>]/i, parse: parseTtmlCues },
  {
    type: /ssa|ass/i,
    address: /\.(?:ssa|ass)(?:$|[?#])/i,
    text: /^[ \t]*\[(?:script info|events)\]/im,
    parse: parseAssCues,
  },
];

/**
 * Returns the cues of a WebVTT, SRT, ASS, SSA or TTML file, in the file's order. What can't be read is left
 * out.
 */
export function parseExternalSubtitleText(
  sourceText: string,
  { contentType, sourceUrl }: { readonly contentType?: string | null; readonly sourceUrl?: string } = {},
): SubtitleCue[] {
  // `trim` also removes a byte-order mark.
  const text = splitLines(sourceText.trim()).join('\n');
  const format = formats.find(
    (signs) =>
      signs.type.test(contentType ?? '') || signs.address.test(sourceUrl ?? '') || signs.text.test(text),
  );
  return (format?.parse ?? parseWebVttOrSrtCues)(text);
}
