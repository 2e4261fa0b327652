import { parseHttpUrl } from '@qelvo/common';
import type { SafeStorage } from 'electron';

/**
 * Source URLs contain the account's user name and password, so they are stored only in encrypted form.
 * Returns null if the system offers no encryption or the URL is invalid.
 */
export function encryptDesktopDownloadSourceUrl(storage: SafeStorage, address: string) {
  try {
    const url = parseHttpUrl(address);
    return url && storage.isEncryptionAvailable() ? storage.encryptString(url.href).toString('base64') : null;
  } catch {
    return null;
  }
}

export function decryptDesktopDownloadSourceUrl(storage: SafeStorage, value: string) {
  try {
    if (!value || !storage.isEncryptionAvailable()) return null;
    return parseHttpUrl(storage.decryptString(Buffer.from(value, 'base64')))?.href ?? null;
  } catch {
    return null;
  }
}
