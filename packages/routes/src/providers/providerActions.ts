import type { CatalogMaterializationService, ImportProgressSnapshot } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { LibraryDatabase, LibraryWrites, Provider } from '@qelvo/library';
import {
  type DesktopM3uFilesClient,
  type ProvidersRouteProps,
  pushAppToast,
  type Store,
  sendAppEvent,
  updateStore,
} from '@qelvo/shell';
import type { authenticateProviderDraft } from './authentication';
import { createFileDraft, isProviderDraftValid, type ProviderDraft, type ProviderDraftMode } from './draft';
import { getProviderAuthErrorMessage } from './errorMessages';
import { importNewProviderCatalog } from './importNewProviderCatalog';
import {
  resolveProviderImportProgressMessageKey,
  resolveProviderImportProgressValue,
} from './importProgress';
import { createLocalFiles, getDesktopM3uErrorMessageKey, parseLocalFile } from './localFiles';
import { createOperationToast, type OperationToast, providerErrorToastDurationMs } from './operationToast';
import type { BusyAction, ProvidersState } from './providersState';

const warnOfUnreadList = (error: unknown) => warn('[providers] list not read again', error);

interface ProviderActionsOptions extends Pick<ProvidersRouteProps, 'locale' | 't'> {
  readonly state: Store<ProvidersState>;
  readonly database: LibraryDatabase;
  readonly writes: Pick<LibraryWrites, 'leaveLocks'>;
  readonly catalog: Pick<CatalogMaterializationService, 'syncProviderCatalog' | 'clearProvider'>;
  readonly authenticate: typeof authenticateProviderDraft;
  readonly files: DesktopM3uFilesClient;
}

export type ProviderActions = ReturnType<typeof createProviderActions>;

const resolveMode = ({ isXtream, url }: Provider): ProviderDraftMode => {
  if (isXtream) return 'xtream';
  return parseLocalFile(url) ? 'file' : 'url';
};

/** The actions of the Providers screen. Only one runs at a time, even if the screen was opened again. */
export const createProviderActions = (options: ProviderActionsOptions) => {
  const { state, database, writes, catalog, authenticate, locale, t } = options;
  const localFiles = createLocalFiles(options);
  const change = (changes: Partial<ProvidersState>) => updateStore(state, changes);

  async function refreshProviders(preferredProviderId?: string) {
    const providers = await database.providers.list();
    const activeProviderId = (await database.providers.getActive())?.id ?? null;
    const wanted = [preferredProviderId, state.get().selectedProviderId, activeProviderId, providers[0]?.id];
    const selectedProviderId = wanted.find((id) => providers.some((provider) => provider.id === id)) ?? null;
    change({ providers, activeProviderId, selectedProviderId });
    return providers;
  }

  /** Does nothing, and resolves to undefined, while another action runs. */
  async function runAlone<Result>(busyAction: BusyAction, run: () => Promise<Result>) {
    if (state.get().busyAction) return undefined;
    change({ busyAction, statusMessage: null });
    try {
      return await run();
    } finally {
      change({ busyAction: null });
    }
  }

  /** Resolves to true when `run` has succeeded. The toast then shows the message that `run` resolved to. */
  async function runOperation(
    busyAction: BusyAction,
    toast: OperationToast,
    describeError: (error: unknown) => string,
    run: () => Promise<string>,
  ) {
    const isDone = await runAlone(busyAction, async () => {
      try {
        toast.showSuccess(await run());
        return true;
      } catch (error) {
        toast.showError(describeError(error));
        // The failed operation may already have changed the stored providers.
        await refreshProviders().catch(warnOfUnreadList);
        return false;
      } finally {
        sendAppEvent('qelvo:reload-playlists', { source: 'providers' });
      }
    });
    return isDone === true;
  }

  /** Shows the error's message in the open dialog, and returns it for the toast. */
  const describeInDialog = (mode: ProviderDraftMode) => (error: unknown) => {
    const statusMessage = getProviderAuthErrorMessage(error, { mode, locale, t });
    change({ statusMessage });
    return statusMessage;
  };

  async function importProviderLibrary(provider: Provider, toast: OperationToast) {
    const onProgress = ({ stage }: ImportProgressSnapshot) => {
      toast.showProgress(
        t(resolveProviderImportProgressMessageKey(stage)),
        resolveProviderImportProgressValue(stage),
      );
      if (stage === 'fetching-live-items') showCategories();
    };
    await catalog.syncProviderCatalog(provider, { onProgress });
  }

  /**
   * A provider can be used as soon as its categories are stored. When the person opens a category, its items
   * are imported before the others.
   */
  function showCategories() {
    sendAppEvent('qelvo:reload-playlists', { source: 'providers' });
    // A failure is only logged: the providers are read again when the import ends.
    refreshProviders().catch(warnOfUnreadList);
  }

  /** A new provider must not replace the active one before its catalogue is imported. */
  async function saveNewProvider(provider: Provider) {
    const active = await database.providers.getActive();
    await database.providers.upsert({ ...provider, isActive: active === null });
  }

  async function removeProvider(provider: Provider) {
    await catalog.clearProvider(provider.id);
    await database.providers.remove(provider.id);
    await writes.leaveLocks([provider.id]);
    releaseFile(provider.url);
    const [first] = await database.providers.list();
    const needsActive = (await database.providers.getActive()) === null;
    if (first && needsActive) await database.libraryStore.activateProvider(first.id);
    await refreshProviders(first?.id);
  }

  function releaseFile(url: string) {
    // If the app's copy of the file can't be deleted now, it is deleted when the Providers screen is next
    // opened.
    localFiles
      .releaseFile(url)
      .catch((error: unknown) => warn('[providers] playlist file not released', error));
  }

  return {
    refreshProviders,

    async loadInitialProviders() {
      change({ selectedProviderId: null, statusMessage: null });
      // While a provider is being added, its M3U file doesn't belong to a stored provider yet.
      // `reconcileFiles` would delete it.
      const isIdle = state.get().busyAction === null;
      try {
        const providers = await refreshProviders();
        if (isIdle) await localFiles.reconcileFiles(providers);
      } catch (error) {
        warn('[providers] list not read, or its files not tidied', error);
        // Without a list the page would stay blank; with an empty one a provider can still be added.
        if (!state.get().providers) change({ providers: [] });
      }
    },

    async submitProviderDraft(draft: ProviderDraft): Promise<boolean> {
      if (!isProviderDraftValid(draft, state.get().providers ?? [])) return false;
      const toast = createOperationToast('create');
      return runOperation('submit', toast, describeInDialog(draft.mode), async () => {
        toast.showProgress(t('provider.form.authenticating'), 0);
        const provider = await authenticate({ draft });
        await importNewProviderCatalog({
          provider,
          saveProvider: saveNewProvider,
          importCatalog: () => importProviderLibrary(provider, toast),
          clearCatalog: catalog.clearProvider,
          removeProvider: database.providers.remove,
        });
        await database.libraryStore.activateProvider(provider.id);
        await refreshProviders(provider.id);
        return t('provider.import.complete');
      });
    },

    async handleActivate(provider: Provider) {
      const toast = createOperationToast('activate', provider.id);
      const describeError = describeInDialog(provider.isXtream ? 'xtream' : 'url');
      await runOperation('activate', toast, describeError, async () => {
        toast.showProgress(t('tv.shell.access.message.preparing'), 0);
        await database.libraryStore.activateProvider(provider.id);
        await refreshProviders(provider.id);
        return t('provider.status.active');
      });
    },

    async handleUpdate(provider: Provider) {
      const toast = createOperationToast('update', provider.id);
      await runOperation('update', toast, describeInDialog(resolveMode(provider)), async () => {
        await importProviderLibrary(provider, toast);
        await refreshProviders(provider.id);
        return t('provider.import.complete');
      });
    },

    async handleDelete(provider: Provider) {
      const toast = createOperationToast('delete', provider.id);
      const describeError = () => t('tv.provider.delete.feedback.error');
      await runOperation('delete', toast, describeError, async () => {
        toast.showProgress(t('tv.provider.delete.feedback.pending'), 0);
        await removeProvider(provider);
        return t('tv.provider.delete.feedback.success');
      });
    },

    /** Resolves to a new form for the chosen M3U file, or to null when no file was chosen. */
    async chooseFile(): Promise<ProviderDraft | null> {
      const draft = await runAlone('chooseFile', async () => {
        const choice = await localFiles.chooseFile();
        if ('source' in choice) return createFileDraft(choice.source);
        if (choice.ok) return null;
        const message = t(getDesktopM3uErrorMessageKey(choice.errorCode));
        change({ statusMessage: message });
        pushAppToast({
          key: 'desktop-m3u-file-picker',
          message,
          tone: 'error',
          durationMs: providerErrorToastDurationMs,
        });
        return null;
      });
      return draft ?? null;
    },

    /**
     * Deletes the app's copy of the form's M3U file, unless the form's provider is being added right now.
     */
    discardDraftFileSource({ url }: ProviderDraft) {
      if (state.get().busyAction !== 'submit') releaseFile(url);
    },

    /** The form can be filled in on a phone. This shows an error when the phone has sent unusable fields. */
    refusePhoneFields: () => change({ statusMessage: t('tv.provider.form.error.generic') }),

    selectProvider: (providerId: string) => change({ selectedProviderId: providerId }),

    clearStatusMessage() {
      if (state.get().statusMessage) change({ statusMessage: null });
    },
  };
};
