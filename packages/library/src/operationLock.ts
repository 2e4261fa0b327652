type Operation<T> = () => Promise<T>;

/**
 * Makes two functions that keep the library's operations in order: `runLocked` for writes and `runRead` for
 * reads. Writes run one at a time, and a read waits for the writes that were called before it.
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
    /**
     * With a name, waits only for the writes that have the same name. So reading the playlists needn't wait
     * for a long write of channels.
     */
    runRead<T>(operation: Operation<T>, name?: Name): Promise<T> {
      const write = name ? (lastWrites.get(name) ?? Promise.resolve()) : lastWrite;
      return write.then(operation);
    },
  };
}
