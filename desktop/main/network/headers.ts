/** Returns a header's value as one text, or an empty text if the header is missing. */
export const joinHeader = (value: string | string[] | undefined) =>
  Array.isArray(value) ? value.join(', ') : (value ?? '');

/**
 * Returns true if the server has compressed the body. The body arrives already unpacked, so the lengths and
 * ranges in its headers are wrong.
 */
export const isEncodedBody = (headers: Readonly<Record<string, string | string[] | undefined>>) =>
  !/^(?:identity)?$/i.test(joinHeader(headers['content-encoding']).trim());
