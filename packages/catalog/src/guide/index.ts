export * from './browser';
export * from './catchup';
export * from './selection';
