export * from './presenter-client.ts';
export * from './widget-hub-deskhost.ts';
export type { WidgetsApi, WidgetTypesApi } from './widgets-api.ts';
export type { WindowsApi } from './windows-api.ts';
