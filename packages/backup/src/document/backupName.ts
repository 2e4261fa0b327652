const twoDigits = (number: number) => String(number).padStart(2, '0');

export function buildDefaultBackupName(now = new Date()): string {
  const day = `${now.getFullYear()}-${twoDigits(now.getMonth() + 1)}-${twoDigits(now.getDate())}`;
  return `Qelvo Backup ${day} ${twoDigits(now.getHours())}:${twoDigits(now.getMinutes())}`;
}

export const normalizeBackupName = (name: string): string => name.trim() || buildDefaultBackupName();
