import type { Provider } from '@qelvo/library';
import { createStore } from '@qelvo/shell';

/** "restore" is set by Settings, while a backup replaces all providers. */
export type BusyAction = 'submit' | 'chooseFile' | 'activate' | 'update' | 'delete' | 'restore';

export interface ProvidersState {
  /** Null until the providers have been read for the first time. */
  readonly providers: readonly Provider[] | null;
  readonly activeProviderId: string | null;
  readonly selectedProviderId: string | null;
  /** The action that runs now. There is never more than one. */
  readonly busyAction: BusyAction | null;
  /** Why the last action failed; shown in the dialog that is open. */
  readonly statusMessage: string | null;
}

export const createProvidersState = () =>
  createStore<ProvidersState>({
    providers: null,
    activeProviderId: null,
    selectedProviderId: null,
    busyAction: null,
    statusMessage: null,
  });

/** Kept outside the Providers screen, because an import continues when the person leaves the screen. */
export const appProvidersState = createProvidersState();
