export * from './detailSort';
export * from './playlistVisit';
export * from './routeHash';
export * from './routeLabels';
export * from './routeRules';
