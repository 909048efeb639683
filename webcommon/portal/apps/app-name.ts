import type { ValueOf } from '#common';

/**
 * The maker's web apps, as the identity service and the statistics name them. "common" is for pages outside any app.
 */
export const AppName = {
  COMMON: 'common',
  RESOURCE_LIBRARY: 'Resource Library',
  ADMIN_TOOLS: 'Admin Tools',
  PANEL_MANAGEMENT: 'Panel Management',
  USER_MANAGEMENT: 'User Management',
  ORG_SUPPORT: 'Org Support',
  TIMER: 'Timer',
  SPINNER: 'Spinner',
  ANNOTATE: 'Annotate',
  POLLING: 'Polling',
} as const;
export type AppName = ValueOf<typeof AppName>;
