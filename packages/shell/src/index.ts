export * from './contracts';
export * from './events';
export * from './focus';
export * from './keys';
export * from './routing';
export * from './session';
