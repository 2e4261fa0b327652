export * from './keyTests';
