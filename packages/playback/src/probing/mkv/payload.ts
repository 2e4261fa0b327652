import { readUtf8 } from '../bytes';
import {
  assDialogueTextField,
  cleanSubtitleText,
  isAssDialogueLine,
  normalizeAssText,
  splitLines,
} from '../text/markup';

const lineFeed = 0x0a;
const time = String.raw`\d{1,2}:\d{2}(?::\d{2})?[,.]\d{1,3}`;
const timingLine = new RegExp(String.raw`^${time}\s+-->\s+${time}`);

const isSubtitleTimingLine = (line = '') => timingLine.test(line);
const splitTrimmedLines = (text: string) => splitLines(text).map((line) => line.trim());
const normalizeSubtitleLineBreaks = (text: string) => splitTrimmedLines(text).filter(Boolean).join('\n');

function decodeAssDialogue(line: string) {
  // Matroska stores a "Dialogue:" line without the fields for its start and end, but with a new field for its
  // order. So the text is one field further to the front.
  const textField = isAssDialogueLine(line) ? assDialogueTextField : assDialogueTextField - 1;
  const fields = line.split(',');
  return normalizeAssText(fields.length > textField ? fields.slice(textField).join(',') : line);
}

/** Some programs write a cue's number and times into its text. The lines with them are removed here. */
function keepTextLines(raw: string, isHeading: (line: string, isBeforeTimes: boolean) => boolean) {
  const lines = splitTrimmedLines(raw).filter(
    (line, index, all) =>
      !isSubtitleTimingLine(line) && !isHeading(line, isSubtitleTimingLine(all[index + 1])),
  );
  return cleanSubtitleText(lines.join('\n'));
}

const normalizeWebVttPayload = (raw: string) =>
  keepTextLines(raw, (line, isBeforeTimes) => isBeforeTimes || /^(?:webvtt|note)(?:\s|$)/i.test(line));

const normalizePlainSubtitlePayload = (raw: string) =>
  keepTextLines(raw, (line, isBeforeTimes) => isBeforeTimes && /^\d+$/.test(line));

function decodeText(raw: string, codecId: string | null) {
  if (codecId === 'S_TEXT/ASS' || codecId === 'S_TEXT/SSA') return decodeAssDialogue(raw);
  return codecId === 'S_TEXT/WEBVTT' ? normalizeWebVttPayload(raw) : normalizePlainSubtitlePayload(raw);
}

/** In a WebM file, two lines come before a cue's text: its identifier and its settings. Both may be empty. */
function findTextStart(frame: Uint8Array, codecId: string | null) {
  if (!codecId?.startsWith('D_WEBVTT/')) return 0;
  return frame.indexOf(lineFeed, frame.indexOf(lineFeed) + 1) + 1;
}

/** Returns the text of a cue, or null when it is empty. */
export function decodeMkvSubtitleText(frame: Uint8Array, codecId: string | null) {
  const raw = readUtf8(frame, findTextStart(frame, codecId), frame.length);
  return (raw && normalizeSubtitleLineBreaks(decodeText(raw, codecId))) || null;
}
