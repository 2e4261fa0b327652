export * from './AppShell';
export * from './screenLoader';
export * from './screens';
