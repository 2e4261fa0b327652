import type {
  DownloadErrorCode,
  DownloadsSnapshot,
  DownloadTask,
  RecordingStartRequest,
} from '@qelvo/bridge';
import { resolveTitleId, type SavedReference } from '@qelvo/library';
import { normalizeHostTitle, noteStreamEnd, resolveProviderUrl } from '@qelvo/playback';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import type { DesktopDownloadsClient } from '../contracts';
import { rememberLockHolders } from '../parental/lockHolders';

/** The reason why an operation failed, or "unknown" when the desktop app gave no answer. */
export type DownloadFailureCode = DownloadErrorCode | 'unknown';

export interface DownloadResult {
  readonly ok: boolean;
  readonly task?: DownloadTask;
  readonly snapshot?: DownloadsSnapshot;
  readonly errorCode?: DownloadFailureCode;
}

type Operation<Input extends unknown[]> = (...input: Input) => Promise<DownloadResult>;

/**
 * Downloads and recordings for the screens. Callers needn't report failures, because a toast already shows
 * them.
 */
export interface DesktopDownloads {
  readonly available: boolean;
  readonly snapshot: DownloadsSnapshot;
  readonly findTask: (reference: SavedReference) => DownloadTask | null;
  readonly enqueueReference: Operation<[reference: SavedReference]>;
  readonly startRecording: Operation<[request: RecordingStartRequest]>;
  readonly stopRecording: Operation<[playbackSessionId: string]>;
  readonly pause: Operation<[taskId: string]>;
  readonly resume: Operation<[taskId: string]>;
  readonly deleteTask: Operation<[taskId: string]>;
  readonly reveal: Operation<[taskId: string]>;
  readonly chooseFolder: Operation<[]>;
  readonly resetFolder: Operation<[]>;
  readonly openFolder: Operation<[]>;
  readonly playTask: (task: DownloadTask) => void;
}

export const emptySnapshot: DownloadsSnapshot = {
  tasks: [],
  settings: { folderName: '', isDefault: true },
  suspensionReason: null,
};

const DesktopDownloadsContext = createContext<DesktopDownloads | null>(null);

interface ProviderProps {
  readonly client: DesktopDownloadsClient | null;
  readonly onError: (errorCode: DownloadFailureCode) => void;
  readonly onPlayTask: (task: DownloadTask) => void;
  readonly children?: ReactNode;
}

export function DesktopDownloadsProvider({ client, onError, onPlayTask, children }: ProviderProps) {
  const [snapshot, setSnapshot] = useState(emptySnapshot);

  useEffect(() => {
    setSnapshot(emptySnapshot);
    if (!client) return;
    let isCurrent = true;
    let recordingId: string | undefined;
    let wasDownloading = false;
    const follow = (next: DownloadsSnapshot) => {
      // A recording can fail while it runs, for example because the disk is full. Only the next snapshot
      // shows this.
      const recording = next.tasks.find(({ id }) => id === recordingId);
      if (recording?.errorCode) onError(recording.errorCode);
      recordingId = next.tasks.find(({ status }) => status === 'recording')?.id;
      const isDownloading = next.tasks.some(({ status }) => status === 'downloading');
      // To the provider, a download is a stream too.
      if (wasDownloading && !isDownloading) noteStreamEnd();
      wasDownloading = isDownloading;
      setSnapshot(next);
    };
    const unsubscribe = client.subscribe(follow);
    client.getSnapshot().then(
      // A snapshot that `subscribe` has delivered in the meantime is newer than `first`.
      (first) => isCurrent && setSnapshot((current) => (current === emptySnapshot ? first : current)),
      () => isCurrent && onError('unknown'),
    );
    return () => {
      isCurrent = false;
      unsubscribe();
    };
  }, [client, onError]);

  const operations = useMemo(() => createOperations(client, setSnapshot, onError), [client, onError]);
  const value = useMemo(
    () => ({
      ...operations,
      snapshot,
      findTask: (reference: SavedReference) => findReferenceTask(snapshot, reference),
      playTask: onPlayTask,
    }),
    [operations, snapshot, onPlayTask],
  );
  return <DesktopDownloadsContext value={value}>{children}</DesktopDownloadsContext>;
}

const resolveMediaKind = (reference: SavedReference) => (reference.kind === 'episode' ? 'episode' : 'movie');

/** A favourite belongs to no provider, but every download needs a provider id. */
const providerOfFavorites = 'favorites';

/** A title that is in several lists is downloaded once for all of them. */
const findReferenceTask = ({ tasks }: DownloadsSnapshot, reference: SavedReference) =>
  tasks.find(
    (task) =>
      resolveTitleId(task.referenceId) === resolveTitleId(reference.id) &&
      (!reference.providerId || task.providerId === reference.providerId) &&
      task.mediaKind === resolveMediaKind(reference),
  ) ?? null;

/** Replaces the task, or adds it at the end. The next snapshot that arrives has the right order. */
const putTask = (snapshot: DownloadsSnapshot, task: DownloadTask): DownloadsSnapshot => ({
  ...snapshot,
  tasks: snapshot.tasks.some(({ id }) => id === task.id)
    ? snapshot.tasks.map((other) => (other.id === task.id ? task : other))
    : [...snapshot.tasks, task],
});

function createOperations(
  client: DesktopDownloadsClient | null,
  updateSnapshot: (update: (snapshot: DownloadsSnapshot) => DownloadsSnapshot) => void,
  onError: (errorCode: DownloadFailureCode) => void,
) {
  const apply = (result: DownloadResult) => {
    const { snapshot, task, errorCode } = result;
    if (snapshot) updateSnapshot(() => snapshot);
    else if (task) updateSnapshot((current) => putTask(current, task));
    // A failed recording was already reported when its snapshot arrived.
    const isTold = task?.mediaKind === 'recording' && errorCode === task.errorCode;
    if (!result.ok && errorCode && !isTold) onError(errorCode);
    return result;
  };
  const run = async (
    operation: (client: DesktopDownloadsClient) => Promise<DownloadResult>,
    errorCode: DownloadFailureCode = 'unknown',
  ) => {
    try {
      return apply(client ? await operation(client) : { ok: false, errorCode });
    } catch {
      return apply({ ok: false, errorCode: 'unknown' });
    }
  };
  return {
    available: client !== null,
    enqueueReference: async (reference: SavedReference) => {
      const { kind, playbackUrl, title, subtitle, imageUrl } = reference;
      if (!client || !playbackUrl || (kind !== 'asset' && kind !== 'episode')) {
        return apply({ ok: false, errorCode: 'invalid-input' });
      }
      void rememberLockHolders(reference);
      return run((host) =>
        host.enqueue({
          referenceId: reference.id,
          providerId: reference.providerId || providerOfFavorites,
          mediaKind: resolveMediaKind(reference),
          title: normalizeHostTitle(title),
          subtitle,
          imageUrl,
          sourceUrl: resolveProviderUrl(playbackUrl),
        }),
      );
    },
    startRecording: (request: RecordingStartRequest) =>
      run((host) => host.startRecording(request), 'recording-unavailable'),
    stopRecording: (playbackSessionId: string) => run((host) => host.stopRecording(playbackSessionId)),
    pause: (taskId: string) => run((host) => host.pause(taskId)),
    resume: (taskId: string) => run((host) => host.resume(taskId)),
    deleteTask: (taskId: string) => run((host) => host.deleteTask(taskId)),
    reveal: (taskId: string) => run((host) => host.reveal(taskId)),
    chooseFolder: () => run((host) => host.chooseFolder()),
    resetFolder: () => run((host) => host.resetFolder()),
    openFolder: () => run((host) => host.openFolder()),
  };
}

const inertDownloads: DesktopDownloads = {
  ...createOperations(
    null,
    () => undefined,
    () => undefined,
  ),
  stopRecording: async () => ({ ok: false, errorCode: 'recording-unavailable' }),
  snapshot: emptySnapshot,
  findTask: () => null,
  playTask: () => undefined,
};

/** Without a `DesktopDownloadsProvider` around the component, there are no tasks and all operations fail. */
export const useDesktopDownloads = () => useContext(DesktopDownloadsContext) ?? inertDownloads;
