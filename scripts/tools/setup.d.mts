/**
 * Declared without `needs`, so typed callers get the default groups.
 */
export function setUp(): void;
