/** Delays, in milliseconds, that the shell and its screens share. */
export interface TimingProfile {
  /** A loading indicator is shown for at least this long, so that it doesn't appear only as a short flash. */
  readonly minimumLoadingIndicatorMs: number;
  /** The delays after which the shell tries again to focus a list, in case the list wasn't drawn before. */
  readonly restoreFocusRetryDelaysMs: readonly number[];
}

export const defaultTimingProfile: TimingProfile = {
  minimumLoadingIndicatorMs: 220,
  restoreFocusRetryDelaysMs: [0, 60, 180, 320],
};
