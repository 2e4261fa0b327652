import { reduceAddresses } from '@qelvo/common';

const driveSyncFocusLogPrefix = '[drive-sync-focus]';

type Detail = string | number | boolean | null | readonly string[];

/**
 * Writes an event of Settings or of a backup to the diagnostic log. Never pass it a password, a PIN, a token
 * or the data of a Drive sign-in.
 */
export function logDriveSyncFocus(event: string, details?: Readonly<Record<string, Detail>>): void {
  const json = JSON.stringify(details, (_, value) =>
    typeof value === 'string' ? reduceAddresses(value) : value,
  );
  console.info([driveSyncFocusLogPrefix, new Date().toISOString(), event, json].filter(Boolean).join(' '));
}
