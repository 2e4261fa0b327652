export * from './authenticateProvider';
export * from './gateway';
