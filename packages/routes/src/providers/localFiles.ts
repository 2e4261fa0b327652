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

/** The playlist file behind an address; null for every other address. */
export const parseLocalFile = parseDesktopManagedM3uSourceUrl;

const listSourceIds = (providers: readonly Provider[]) =>
  providers.flatMap(({ url }) => parseLocalFile(url)?.sourceId ?? []);

interface LocalFilesOptions {
  readonly database: Pick<LibraryDatabase, 'getLayout'> & {
    readonly providers: Pick<LibraryDatabase['providers'], 'list'>;
  };
  readonly files: DesktopM3uFilesClient;
}

/** The host's copies of playlist files, for one visit of the page. Only those go that nothing needs. */
export const createLocalFiles = ({ database, files }: LocalFilesOptions) => {
  const chosenIds = new Set<string>();
  /** Without its object database the library may look emptier than it is. */
  const isLibraryComplete = async () => (await database.getLayout()) !== 'fallback';

  return {
    async chooseFile(): Promise<ManagedM3uChoice> {
      const choice = await files.chooseFile();
      if ('source' in choice) chosenIds.add(choice.source.sourceId);
      return choice;
    },

    /** Deletes the copy behind an address, when the address leads to one and no provider has it. */
    async releaseFile(url: string) {
      const sourceId = parseLocalFile(url)?.sourceId;
      if (!sourceId || !(await isLibraryComplete())) return;
      const usedIds = listSourceIds(await database.providers.list());
      if (!usedIds.includes(sourceId)) await files.deleteSource(sourceId);
    },

    /** Deletes the copies that were chosen on an earlier visit and never added. */
    async reconcileFiles(providers: readonly Provider[]) {
      if (await isLibraryComplete()) await files.reconcile([...listSourceIds(providers), ...chosenIds]);
    },
  };
};
