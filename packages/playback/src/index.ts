export * from './contracts';
export * from './languages';
export * from './native/adapter';
export * from './native/session';
export * from './playerRules';
export * from './progress';
export * from './session';
