interface BundleOptions {
  readonly external?: readonly string[];
  readonly alias?: Readonly<Record<string, string>>;
  readonly platform?: 'node' | 'browser';
  readonly format?: 'esm' | 'cjs' | 'iife';
  readonly name?: string;
  readonly define?: Readonly<Record<string, string>>;
}

export function bundle(input: string, output: string, options: BundleOptions): Promise<void>;
export function buildApp(say?: (text: string) => void): Promise<string[]>;
export function buildLabApp(say?: (text: string) => void): Promise<string[]>;
export const onStandIn: BundleOptions;
