export * from './payloads';
export * from './service';
export { tmdbBaseUrl, tmdbToken } from './settings';
export { cleanTmdbCandidateTitle, resolveTmdbCandidateYear } from './titles';
