export * from './TrailerOverlayRoute';
export { resolveTrailerOverlayCloseRoute } from './trailerAddress';
