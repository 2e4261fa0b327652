export * from './AppSpinner';
export * from './AppToasts';
export { useAppSpinnerScope } from './managers';
export { hideAppSpinner, pushAppToast, showAppSpinner } from './requests';
