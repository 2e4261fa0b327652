export * from './payloads';
export * from './service';
export { cleanTmdbCandidateTitle, resolveTmdbCandidateYear } from './titles';
