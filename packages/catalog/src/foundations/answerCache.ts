/**
 * Keeps answers by key from the moment they are asked for, so that callers at the same time share one
 * request. A failed request is forgotten, unless a newer one has taken its place meanwhile.
 */
export const createAnswerCache = <Answer>() => {
  const answers = new Map<string, Promise<Answer>>();

  return {
    get(key: string, request: () => Promise<Answer>): Promise<Answer> {
      const known = answers.get(key);
      if (known) return known;
      const answer = request();
      answers.set(key, answer);
      answer.catch(() => {
        if (answers.get(key) === answer) answers.delete(key);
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
