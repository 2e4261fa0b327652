/** Resolves to the result of `work`, or to null when the time is up first. `work` itself isn't stopped. */
export function waitAtMost<Answer>(timeoutMs: number, work: Promise<Answer>): Promise<Answer | null> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(null), timeoutMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
