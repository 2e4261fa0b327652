/** Makes a function that acts at its first call, and then whenever it is given another value than the last. */
export function onChange(act: () => void) {
  let last: { readonly value: unknown } | null = null;
  return (value: unknown) => {
    if (last && last.value === value) return;
    last = { value };
    act();
  };
}
