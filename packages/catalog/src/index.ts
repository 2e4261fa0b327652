export * from './contracts';
export * from './foundations';
