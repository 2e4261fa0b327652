export { type AppSpatialNavigationController, resolveFocusableNodes } from './controller';
export type { Direction } from './geometry';
export { resolveArrowKey } from './spatialNavigation';
export * from './targets';
export * from './timingProfile';
