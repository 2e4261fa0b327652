export * from './DefinitionList';
export * from './LoadingRouteView';
export * from './Panel';
export * from './RouteCard';
export * from './Spinner';
export * from './TvShellLayout';
