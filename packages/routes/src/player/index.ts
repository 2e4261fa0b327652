export * from './PlaybackOverlay';
