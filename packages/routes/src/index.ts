export * from './placeholder/mainScreens';
