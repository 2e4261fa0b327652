export function startDisplay(options?: {
  size?: string;
  bare?: boolean;
}): Promise<{ readonly name: string; close(): void }>;
