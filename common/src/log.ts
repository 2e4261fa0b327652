/**
 * Replaces every URL in a text, because URLs often contain the account's user name and password. A URL ends
 * only at white space, because a password can contain quotes and brackets. Quotes and brackets at the very end
 * belong to the text around the URL.
 */
export const replaceAddresses = (text: string, describe: (address: string) => string): string =>
  text.replace(/\b[a-z][a-z0-9+.-]{0,30}:\/\/\S*[^\s)\]}'"]/gi, describe);

/** Shortens every URL in a text to its scheme and host. */
export const reduceAddresses = (text: string): string =>
  replaceAddresses(text, (address) => `${address.split('//', 1)[0]}//${URL.parse(address)?.host ?? ''}`);

const describe = (error: unknown) =>
  reduceAddresses(error instanceof Error ? `${error.name}: ${error.message}` : String(error));

/**
 * Logs a failure that the user isn't told about, with a `tag` such as "[shell] history not stored". Only the
 * error's name and message are logged, because its other fields can hold a whole request.
 */
export function warn(tag: string, error: unknown, details: Readonly<Record<string, unknown>> = {}): void {
  const reduced = Object.entries(details).map(([name, value]) => [
    name,
    typeof value === 'string' ? reduceAddresses(value) : value,
  ]);
  console.warn(tag, { ...Object.fromEntries(reduced), reason: describe(error) });
}
