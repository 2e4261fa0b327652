type Value = string | number;

/**
 * Fills the placeholders of a message. `values` is a record for placeholders such as "{name}", and a list for
 * "%@" and "%1$@". Values are inserted unchanged, even a title that contains "$&" or "{progress}".
 */
export function fillText(template: string, values: Readonly<Record<string, Value>> | readonly Value[]) {
  if (isList(values)) {
    const unnumbered = values.filter((_, index) => !template.includes(`%${index + 1}$@`));
    return template.replace(/%(?:(\d+)\$)?@/g, (token, position?: string) =>
      String((position ? values[Number(position) - 1] : unnumbered.shift()) ?? token),
    );
  }
  return template.replace(/\{(\w+)\}/g, (token, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : token,
  );
}

const isList = (values: object): values is readonly Value[] => Array.isArray(values);
