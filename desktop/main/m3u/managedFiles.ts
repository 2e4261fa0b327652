import {
  desktopManagedM3uHostname,
  isSupportedDesktopM3uFileName,
  isValidDesktopM3uSourceId,
} from '@qelvo/bridge/managedM3u';

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to remove
const controlCharacters = /[\u0000-\u001F\u007F]/g;

export function normalizeDesktopM3uDisplayName(value: string) {
  // Linux allows backslashes in file names, but `parseDesktopManagedM3uSourceUrl` refuses them.
  const name = value
    .replace(/^.*[/\\]/s, '')
    .replace(controlCharacters, '')
    .trim();
  return isSupportedDesktopM3uFileName(name) ? name.slice(0, 255) : 'playlist.m3u';
}

export function buildDesktopManagedM3uProviderUrl(sourceId: string, displayName: string) {
  if (!isValidDesktopM3uSourceId(sourceId)) throw new Error('Invalid desktop M3U source id.');
  const name = encodeURIComponent(normalizeDesktopM3uDisplayName(displayName));
  return `https://${desktopManagedM3uHostname}/${sourceId}/${name}`;
}

/**
 * Returns the names of temporary files, and of stored M3U files that no provider uses any more. Files that
 * Qelvo didn't make are left out.
 */
export function selectDesktopM3uFilesForCleanup(
  fileNames: readonly string[],
  retainedSourceIds: readonly string[],
) {
  const retained = new Set(retainedSourceIds.map((id) => id.toLowerCase()));
  return fileNames.filter((name) => {
    if (name.endsWith('.tmp')) return true;
    const sourceId = /^([0-9a-f-]+)\.m3u$/i.exec(name)?.[1]?.toLowerCase();
    return isValidDesktopM3uSourceId(sourceId) && !retained.has(sourceId);
  });
}
