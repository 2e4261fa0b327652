export const filmDatabaseToken: string;
export const labPlaceholder: string;
export const labSettings: Readonly<Record<string, string>>;
