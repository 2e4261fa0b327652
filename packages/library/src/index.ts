export * from './database';
export * from './records';
