export * from './ActionDialog';
export * from './activationGate';
export * from './directionalNavigation';
export * from './ModalFrame';
export * from './openModals';
export * from './useModalActionNavigation';
export * from './useModalKeys';
