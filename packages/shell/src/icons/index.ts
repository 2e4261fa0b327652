export * from './artwork';
export type { IconName } from './shapes';
export * from './TvIcon';
