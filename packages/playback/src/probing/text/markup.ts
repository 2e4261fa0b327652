// A damaged subtitle file must not make the app hang. So these functions go through a text only once, even if
// it has thousands of tags that are never closed.

export const splitLines = (text: string) => text.split(/\r\n?|\n/);

/**
 * Splits a text at pairs of marks such as "{" and "}": `plain` is the text before a pair, and `enclosed` the
 * text inside it. A mark that is never closed stays plain text.
 */
function* splitAtEnclosed(text: string, open: string, close: string) {
  let at = 0;
  for (;;) {
    const start = text.indexOf(open, at);
    const end = start < 0 ? -1 : text.indexOf(close, start);
    if (end < 0) break;
    yield { plain: text.slice(at, start), enclosed: text.slice(start + 1, end) };
    at = end + 1;
  }
  yield { plain: text.slice(at), enclosed: '' };
}

const entities: ReadonlyArray<readonly [RegExp, string]> = [
  [/&nbsp;/gi, ' '],
  [/&amp;/gi, '&'],
  [/&lt;/gi, '<'],
  [/&gt;/gi, '>'],
  [/&quot;/gi, '"'],
  [/&#39;|&apos;/gi, "'"],
];

const decodeSubtitleEntities = (text: string) =>
  entities.reduce((decoded, [entity, character]) => decoded.replace(entity, character), text);

const removeTags = (text: string) =>
  Array.from(splitAtEnclosed(text, '<', '>'), ({ plain }) => plain).join('');

const removeIndentation = (text: string) =>
  text.replace(/[ \t]+/g, (blanks, at: number) =>
    text[at - 1] === '\n' || text[at + blanks.length] === '\n' ? '' : blanks,
  );

/** Returns the text of an SRT, WebVTT or TTML cue without its HTML-like tags. */
export const cleanSubtitleText = (text: string) =>
  removeIndentation(decodeSubtitleEntities(removeTags(text.replace(/<br\s*\/?>/gi, '\n')))).trim();

/**
 * Removes the tags, which stand in braces, such as "{\i1}". The text from "{\p1}" to "{\p0}" is removed too,
 * because it isn't text to read but describes a drawing.
 */
function stripAssTags(text: string) {
  let kept = '';
  let isDrawing = false;
  for (const { plain, enclosed } of splitAtEnclosed(text, '{', '}')) {
    if (!isDrawing) kept += plain;
    for (const [, scale] of enclosed.matchAll(/\\p(\d+)/g)) isDrawing = Number(scale) > 0;
  }
  return kept;
}

export const normalizeAssText = (text: string) =>
  stripAssTags(text).replace(/\\n/gi, '\n').replaceAll('\\h', ' ');

export const isAssDialogueLine = (line: string) => /^dialogue\s*:/i.test(line);

/** In a "Dialogue:" line, the text comes after nine commas. It may contain commas itself. */
export const assDialogueTextField = 9;
