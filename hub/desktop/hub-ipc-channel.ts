/** The named channels between the hub in the main process and its pages. */
export const HubIpcChannel = {
  WIDGET_MESSAGE_TO_MAIN: 'widget-message-to-main',
  WIDGET_MESSAGE_FROM_MAIN: 'widget-message-from-main',
  PRESENTER_MESSAGE_TO_MAIN: 'presenter-message-to-main',
  PRESENTER_MESSAGE_FROM_MAIN: 'presenter-message-from-main',
  /** To a splash view: its widget's record as it is now. */
  WIDGET_CONFIG_UPDATED: 'widget-config-updated',
} as const;
