import type { ManagedM3uChoice, ManagedM3uErrorCode } from '@qelvo/bridge';
import { parseDesktopManagedM3uSourceUrl } from '@qelvo/bridge/managedM3u';
import type { MessageKey } from '@qelvo/i18n';
import type { LibraryDatabase, Provider } from '@qelvo/library';
import type { DesktopM3uFilesClient } from '@qelvo/shell';

const errorMessageKeys: Readonly<Record<ManagedM3uErrorCode, MessageKey>> = {
  'unsupported-file': 'desktop.m3u.error.unsupportedFile',
  'file-too-large': 'desktop.m3u.error.fileTooLarge',
  'invalid-encoding': 'desktop.m3u.error.invalidEncoding',
  'invalid-playlist': 'desktop.m3u.error.invalidPlaylist',
  'no-supported-streams': 'desktop.m3u.error.noSupportedStreams',
  'file-unavailable': 'desktop.m3u.error.fileUnavailable',
  'file-operation': 'desktop.m3u.error.fileOperation',
};
export const getDesktopM3uErrorMessageKey = (code: ManagedM3uErrorCode) =>
  errorMessageKeys[code] ?? errorMessageKeys['file-operation'];

/** Returns the id and name of the M3U file that a provider's URL stands for. Null for other URLs. */
export const parseLocalFile = parseDesktopManagedM3uSourceUrl;

const listSourceIds = (providers: readonly Provider[]) =>
  providers.flatMap(({ url }) => parseLocalFile(url)?.sourceId ?? []);

interface LocalFilesOptions {
  readonly database: Pick<LibraryDatabase, 'getLayout'> & {
    readonly providers: Pick<LibraryDatabase['providers'], 'list'>;
  };
  readonly files: DesktopM3uFilesClient;
}

/**
 * The app keeps a copy of each M3U file that a person chooses. These functions choose a file, and delete copies
 * that no provider uses.
 */
export const createLocalFiles = ({ database, files }: LocalFilesOptions) => {
  const chosenIds = new Set<string>();
  /**
   * False when the library's database couldn't be opened. Its substitute may lack some providers, so a file
   * that looks unused must not be deleted.
   */
  const isLibraryComplete = async () => (await database.getLayout()) !== 'fallback';

  return {
    async chooseFile(): Promise<ManagedM3uChoice> {
      const choice = await files.chooseFile();
      if ('source' in choice) chosenIds.add(choice.source.sourceId);
      return choice;
    },

    /** Deletes the app's copy of the M3U file that `url` names, unless a provider uses it. */
    async releaseFile(url: string) {
      const sourceId = parseLocalFile(url)?.sourceId;
      if (!sourceId || !(await isLibraryComplete())) return;
      const usedIds = listSourceIds(await database.providers.list());
      if (!usedIds.includes(sourceId)) await files.deleteSource(sourceId);
    },

    /**
     * Deletes the app's copies of M3U files that no provider uses, except those chosen since
     * `createLocalFiles` was called.
     */
    async reconcileFiles(providers: readonly Provider[]) {
      if (await isLibraryComplete()) await files.reconcile([...listSourceIds(providers), ...chosenIds]);
    },
  };
};
