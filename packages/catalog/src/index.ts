export * from './auth';
export * from './contracts';
export * from './foundations';
export * from './guide';
export * from './m3u';
export * from './xtream';
