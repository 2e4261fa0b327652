/** Null when the time is up first. The work itself goes on. */
export function waitAtMost<Answer>(timeoutMs: number, work: Promise<Answer>): Promise<Answer | null> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(null), timeoutMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
