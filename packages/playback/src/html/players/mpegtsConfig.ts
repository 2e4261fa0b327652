/** Settings of mpegts.js under its own names. Durations are in seconds. */
export type MpegtsConfig = Readonly<Record<string, boolean | number>>;

const defaults = {
  enableStashBuffer: true,
  liveBufferLatencyChasing: true,
  liveBufferLatencyMaxLatency: 2.5,
  liveBufferLatencyMinRemain: 1,
  lazyLoad: true,
  lazyLoadMaxDuration: 60,
  lazyLoadRecoverDuration: 15,
  autoCleanupSourceBuffer: true,
  autoCleanupMaxBackwardDuration: 120,
  autoCleanupMinBackwardDuration: 60,
  fixAudioTimestampGap: true,
};

export function resolveMpegtsConfig(overrides: MpegtsConfig = {}): MpegtsConfig {
  const usable = Object.entries(overrides).filter(
    ([, value]) => typeof value === 'boolean' || Number.isFinite(value),
  );
  const config = { ...defaults, ...Object.fromEntries(usable) };
  // When `start` seconds of played video are in memory, mpegts.js removes all but the last `kept` seconds. So
  // `start` can't be less than `kept`.
  const { autoCleanupMaxBackwardDuration: start, autoCleanupMinBackwardDuration: kept } = config;
  return { ...config, autoCleanupMaxBackwardDuration: Math.max(start, kept) };
}
