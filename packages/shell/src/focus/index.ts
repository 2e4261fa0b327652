export { type AppSpatialNavigationController, resolveFocusableNodes } from './controller';
export type { Direction } from './geometry';
export * from './targets';
export * from './timingProfile';
