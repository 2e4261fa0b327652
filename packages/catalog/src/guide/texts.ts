/** Returns the decoded text, or null when `text` isn't base64. */
const decodeBase64 = (text: string): string | null => {
  if (text.length % 4 !== 0 || !/^[a-z\d+/]*={0,2}$/i.test(text)) return null;
  return new TextDecoder().decode(Uint8Array.from(atob(text), (character) => character.charCodeAt(0)));
};

/**
 * True if `text`, the result of `decodeBase64`, has few broken characters. Many of them mean that the
 * original wasn't base64; a few appear when a server cuts a text in the middle of its last letter.
 */
const isReadable = (text: string | null): boolean =>
  text !== null && (text.match(/\uFFFD|[^\P{Cc}\s]/gu)?.length ?? 0) * 6 < text.length;

/**
 * Returns a function that decodes a guide's texts if they are in base64, and else returns them unchanged. All
 * `texts` are checked together, because a single word such as "Lifetime" is also valid base64.
 */
export const createGuideTextReader = (texts: readonly string[]): ((text: string) => string) => {
  const decoded = new Map(texts.map((text) => [text, decodeBase64(text)]));
  let lead = 0;
  for (const [text, plain] of decoded) lead += isReadable(plain) ? text.length : -text.length;
  return lead > 0 ? (text) => decoded.get(text) ?? text : (text) => text;
};
