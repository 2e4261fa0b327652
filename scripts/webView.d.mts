/**
 * `input` reaches the module as JSON; callers must narrow the result themselves.
 */
export function runInWebView(modulePath: string, input?: unknown): Promise<unknown>;
