import { warn } from '@qelvo/common';
import { Component, type ErrorInfo, type ReactNode } from 'react';

interface ErrorBoundaryProps {
  /** Names the failed part of the interface in the log. */
  readonly area: string;
  /** When this changes after an error, the children are drawn again. */
  readonly resetKey?: string;
  readonly renderFallback?: (retry: () => void) => ReactNode;
  readonly onError?: () => void;
  readonly children: ReactNode;
}

/**
 * Leaves out the folder of the app's own scripts. `warn` shortens URLs to their host, so the place in the
 * script would be lost.
 */
const nameScripts = (stack: string | null | undefined) =>
  stack?.replaceAll(new URL('.', document.baseURI).href, '');

/**
 * Without this boundary, an error while drawing the children would leave the whole window empty. React offers
 * error boundaries only as classes.
 */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { readonly hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  private readonly retry = () => this.setState({ hasFailed: false });

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    warn('[shell] drawing failed', error, {
      area: this.props.area,
      components: nameScripts(componentStack),
      stack: nameScripts(error instanceof Error ? error.stack : null),
    });
    this.props.onError?.();
  }

  override componentDidUpdate({ resetKey }: ErrorBoundaryProps, before: this['state']) {
    if (before.hasFailed && resetKey !== this.props.resetKey) this.retry();
  }

  override render() {
    return this.state.hasFailed ? this.props.renderFallback?.(this.retry) : this.props.children;
  }
}
