export type { SceneHeaderProps, ViewMode } from './headerActions';
export * from './SceneHeader';
