type Operation<T> = () => Promise<T>;

/**
 * Runs writes one at a time, in call order, and reads after the writes called before them. Writes may name
 * what they touch, so that reading the playlists needn't wait for a long write of channels.
 */
export function createOperationLock<Name extends string = never>() {
  let lastWrite: Promise<unknown> = Promise.resolve();
  const lastWrites = new Map<Name, Promise<unknown>>();

  return {
    runLocked<T>(operation: Operation<T>, ...names: readonly Name[]): Promise<T> {
      const result = lastWrite.then(operation);
      lastWrite = result.catch(() => undefined);
      for (const name of names) lastWrites.set(name, lastWrite);
      return result;
    },
    /** With a name, waits only for the writes that have the same name. */
    runRead<T>(operation: Operation<T>, name?: Name): Promise<T> {
      const write = name ? (lastWrites.get(name) ?? Promise.resolve()) : lastWrite;
      return write.then(operation);
    },
  };
}
