// Matches a URL up to the next white space, because a password in the URL may hold quotes and brackets.
const address = /\b([a-z][a-z0-9+.-]{0,30}):\/\/\S*/gi;

/** Shortens every URL in a text to its scheme and host: the rest may hold a user name and a password. */
export const reduceAddresses = (text: string): string =>
  text.replace(address, (found, scheme: string) => `${scheme}://${URL.parse(found)?.host ?? ''}`);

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
