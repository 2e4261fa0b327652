export * from './placeholder/mainScreens';
export * from './player';
