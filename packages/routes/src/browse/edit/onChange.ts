/** Returns a function that calls `act` the first time, and then only when its value has changed. */
export function onChange(act: () => void) {
  let last: { readonly value: unknown } | null = null;
  return (value: unknown) => {
    if (last && last.value === value) return;
    last = { value };
    act();
  };
}
