export * from './DesktopSidebar';
export * from './externalUrls';
export * from './primaryRoutes';
export { loadHomeDashboardCounts } from './sidebarCounts';
