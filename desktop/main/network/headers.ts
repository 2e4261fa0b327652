/** A header's value as one text; empty when it is missing. */
export const joinHeader = (value: string | string[] | undefined) =>
  Array.isArray(value) ? value.join(', ') : (value ?? '');
