/** A header's value as one text; empty when it is missing. */
export const joinHeader = (value: string | string[] | undefined) =>
  Array.isArray(value) ? value.join(', ') : (value ?? '');

/** An encoded body arrives decoded, so the lengths and ranges in its headers count other bytes. */
export const isEncodedBody = (headers: Readonly<Record<string, string | string[] | undefined>>) =>
  !/^(?:identity)?$/i.test(joinHeader(headers['content-encoding']).trim());
