/**
 * Shows an alert, or nothing for null or an empty text.
 */
export const ErrorNote = ({ message }: { readonly message: string | null }) =>
  message && (
    <p className="tv-note tv-note--error" role="alert">
      {message}
    </p>
  );
