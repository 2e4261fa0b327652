export * from './contracts';
export * from './events';
