import { resolveText } from './values';

// Qelvo's iOS edition reads the same backups and needs a UUID as the id of every record. The functions here
// make these UUIDs from the library's ids.

type Namespace = 'provider' | 'playlist' | 'asset' | 'series';

const isUuid = (id: string) =>
  /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i.test(id);

/** Returns the 32-bit FNV-1a hash of the text's UTF-16 code units, as 8 hexadecimal digits. */
function fnv1aHex(text: string): string {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  }
  return (hash >>> 0).toString(16).padStart(8, '0');
}

export function ensureExportUuid(namespace: Namespace, recordId: string, position: number): string {
  const id = resolveText(recordId);
  if (isUuid(id)) return id.toLowerCase();
  const digits = [position, 'a', 'b', 'c'].map((end) => fnv1aHex(`${namespace}:${id}:${end}`)).join('');
  const variant = ((Number.parseInt(digits.charAt(16), 16) & 3) | 8).toString(16);
  return [
    digits.slice(0, 8),
    digits.slice(8, 12),
    `4${digits.slice(13, 16)}`,
    `${variant}${digits.slice(17, 20)}`,
    digits.slice(20),
  ].join('-');
}

/**
 * Returns a function that finds the record to which an id in a backup belongs. The function ignores the first
 * 8 digits of the id, because only they depend on the record's position.
 */
export function createExportIdLookup<Item extends { readonly id: string }>(
  namespace: Namespace,
  records: readonly Item[],
) {
  const byEnd = new Map(
    records.map((record) => [ensureExportUuid(namespace, record.id, 0).slice(8), record]),
  );
  return (exportId: string) => byEnd.get(exportId.toLowerCase().slice(8));
}

/**
 * Maps the id of each record to its UUID in the backup. Of several records with the same id, the first one
 * counts.
 */
export function buildExportIdMap(
  namespace: Namespace,
  records: readonly { readonly id: string }[],
): ReadonlyMap<string, string> {
  const exportIds = new Map<string, string>();
  for (const [position, { id }] of records.entries()) {
    if (id !== '' && !exportIds.has(id)) exportIds.set(id, ensureExportUuid(namespace, id, position));
  }
  return exportIds;
}
