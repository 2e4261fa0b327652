/** Every window that is not destroyed, oldest first. */
export const openWindows = new Set<{ close(): void }>();
