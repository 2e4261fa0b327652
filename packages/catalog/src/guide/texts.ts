/** Returns the decoded text, or null when `text` isn't base64. */
const decodeBase64 = (text: string): string | null => {
  if (text.length % 4 !== 0 || !/^[a-z\d+/]*={0,2}$/i.test(text)) return null;
  return new TextDecoder().decode(Uint8Array.from(atob(text), (character) => character.charCodeAt(0)));
};

/**
 * True if `text`, the result of `decodeBase64`, looks like real text. If the original wasn't base64, the
 * result is full of broken characters. A few are accepted, because a server may cut a text inside its last
 * letter.
 */
const isReadable = (text: string | null): boolean =>
  text !== null && (text.match(/\uFFFD|[^\P{Cc}\s]/gu)?.length ?? 0) * 6 < text.length;

/**
 * Returns a function that decodes the texts of a guide from base64. If the server doesn't use base64, the
 * function returns each text as it is. A single text can't show which is the case: "Lifetime" is valid base64
 * too. So all `texts` decide together, the longer ones with more weight.
 */
export const createGuideTextReader = (texts: readonly string[]): ((text: string) => string) => {
  const decoded = new Map(texts.map((text) => [text, decodeBase64(text)]));
  let lead = 0;
  for (const [text, plain] of decoded) lead += isReadable(plain) ? text.length : -text.length;
  return lead > 0 ? (text) => decoded.get(text) ?? text : (text) => text;
};
