/**
 * Keeps answers by key from the moment they are asked for, so that callers at the same time share one
 * request. A failed request is forgotten, unless a newer one has taken its place meanwhile; an answer that
 * is older than its lifetime is forgotten too.
 */
export const createAnswerCache = <Answer>(lifetimeMs = Number.POSITIVE_INFINITY) => {
  const answers = new Map<string, { readonly answer: Promise<Answer>; readonly askedAt: number }>();

  /** The map has them in the order in which they were asked for. */
  const forgetOldAnswers = () => {
    for (const [key, { askedAt }] of answers) {
      if (Date.now() - askedAt < lifetimeMs) return;
      answers.delete(key);
    }
  };

  return {
    get(key: string, request: () => Promise<Answer>): Promise<Answer> {
      forgetOldAnswers();
      const known = answers.get(key);
      if (known) return known.answer;
      const answer = request();
      answers.set(key, { answer, askedAt: Date.now() });
      answer.catch(() => {
        if (answers.get(key)?.answer === answer) answers.delete(key);
      });
      return answer;
    },

    /** Forgets the answers whose key matches. Requests under way still answer those who wait for them. */
    clear(matches: (key: string) => boolean = () => true) {
      for (const key of answers.keys()) {
        if (matches(key)) answers.delete(key);
      }
    },
  };
};
