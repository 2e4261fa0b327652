export function buildPlayerModule(): void;
