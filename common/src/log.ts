// An address ends only at a blank: a password in it may hold quotes and brackets.
const address = /\b([a-z][a-z0-9+.-]{0,30}):\/\/\S*/gi;

/** Leaves of each address in a text its scheme and host: the rest may hold a user's name and password. */
export const reduceAddresses = (text: string): string =>
  text.replace(address, (found, scheme: string) => `${scheme}://${URL.parse(found)?.host ?? ''}`);

const describe = (error: unknown) =>
  reduceAddresses(error instanceof Error ? `${error.name}: ${error.message}` : String(error));

/**
 * Logs a failure that nobody is waiting to be told of. The tag names the area and what failed, as in
 * "[shell] history not stored". Only the error's name and message are written, since its other fields can hold
 * a whole request.
 */
export function warn(tag: string, error: unknown, details: Readonly<Record<string, unknown>> = {}): void {
  const reduced = Object.entries(details).map(([name, value]) => [
    name,
    typeof value === 'string' ? reduceAddresses(value) : value,
  ]);
  console.warn(tag, { ...Object.fromEntries(reduced), reason: describe(error) });
}
