/**
 * Types `startDisplay` for TypeScript callers; its promise rejects if Xvfb doesn't start.
 */
export function startDisplay(options?: {
  size?: string;
  bare?: boolean;
  isComposited?: boolean;
}): Promise<{ readonly name: string; close(): void }>;
