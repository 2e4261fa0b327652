/*
 * Shows a spinner and a message, marked as a status for screen readers.
 */
import { Spinner } from '@qelvo/shell';

export const LoadingIndicator = ({ message }: { readonly message: string }) => (
  <div className="tv-loading" role="status">
    <Spinner size={40} />
    <p className="app-shell__section-summary">{message}</p>
  </div>
);
