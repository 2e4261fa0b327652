export * from './ActionDialog';
export * from './activationGate';
export * from './directionalNavigation';
export * from './openModals';
export * from './useModalActionNavigation';
