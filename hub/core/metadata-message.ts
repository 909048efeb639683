/** The messages with which a widget's page gets its instance record and reports that it has loaded. */
export const MetadataMessage = {
  Request: 'qvn.v1.metadataRequest',
  /** Contains the whole record. */
  Response: 'qvn.v1.metadataResponse',
  /** Contains the patches of one change of the record. */
  Update: 'qvn.v1.metadataUpdate',
  /** From the widget: it has loaded. Back from the hub: the widget has been marked as ready. */
  AppLoaded: 'qvn.v1.appLoaded',
} as const;
