/** A header's value as one text; empty when it is missing. */
export const joinHeader = (value: string | string[] | undefined) =>
  Array.isArray(value) ? value.join(', ') : (value ?? '');

/** A compressed body arrives already unpacked, so the lengths and ranges in its headers are wrong for it. */
export const isEncodedBody = (headers: Readonly<Record<string, string | string[] | undefined>>) =>
  !/^(?:identity)?$/i.test(joinHeader(headers['content-encoding']).trim());
