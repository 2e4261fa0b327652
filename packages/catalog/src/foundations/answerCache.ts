/**
 * Keeps each answer under its key, so that several calls with the same key send only one request. Failed
 * requests and answers older than `lifetimeMs` are forgotten.
 */
export const createAnswerCache = <Answer>(lifetimeMs = Number.POSITIVE_INFINITY) => {
  const answers = new Map<string, { readonly answer: Promise<Answer>; readonly askedAt: number }>();

  /** The answers are in the order of `askedAt`. So when one is young enough, all after it are too. */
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

    /** Forgets the answers whose key matches. The callers of a running request still get its answer. */
    clear(matches: (key: string) => boolean = () => true) {
      for (const key of answers.keys()) {
        if (matches(key)) answers.delete(key);
      }
    },
  };
};
