/**
 * The returned function calls `act` at its first call, and later only when `value` differs from the last one.
 */
export function onChange(act: () => void) {
  let last: { readonly value: unknown } | null = null;
  return (value: unknown) => {
    if (last && last.value === value) return;
    last = { value };
    act();
  };
}
