export { shouldHandleShellBackKey } from './backRules';
export * from './keyTests';
