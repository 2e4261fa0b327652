const languageNames: ReadonlyArray<readonly [threeLetter: string, twoLetter: string, name: string]> = [
  ['eng', 'en', 'English'],
  ['fra', 'fr', 'French'],
  ['deu', 'de', 'German'],
  ['spa', 'es', 'Spanish'],
  ['ita', 'it', 'Italian'],
  ['por', 'pt', 'Portuguese'],
  ['rus', 'ru', 'Russian'],
  ['zho', 'zh', 'Chinese'],
  ['ara', 'ar', 'Arabic'],
  ['jpn', 'ja', 'Japanese'],
  ['kor', 'ko', 'Korean'],
  ['nld', 'nl', 'Dutch'],
  ['pol', 'pl', 'Polish'],
  ['tur', 'tr', 'Turkish'],
  ['swe', 'sv', 'Swedish'],
  ['nor', 'no', 'Norwegian'],
  ['dan', 'da', 'Danish'],
  ['fin', 'fi', 'Finnish'],
  ['heb', 'he', 'Hebrew'],
  ['hin', 'hi', 'Hindi'],
];

/** English language names by lower-case ISO 639 code. */
export const iso639DisplayNames: Readonly<Record<string, string>> = Object.fromEntries(
  languageNames.flatMap(([threeLetter, twoLetter, name]) => [
    [threeLetter, name],
    [twoLetter, name],
  ]),
);

export function resolveLanguageDisplayName(code: string | null | undefined) {
  const key = code?.trim().toLowerCase();
  if (!code || !key || key === 'und' || key === 'unknown') return null;
  return Object.hasOwn(iso639DisplayNames, key) ? (iso639DisplayNames[key] ?? null) : code.toUpperCase();
}

/** Returns the language without its region: "en-US" gives "en". Null when there is no language. */
export const normalizeLanguageCode = (language: string | null | undefined) =>
  language?.trim().toLowerCase().split('-')[0] || null;
