/** The exchange by which a widget's page gets its instance record and says that it has loaded. */
export const MetadataMessage = {
  Request: 'qvn.v1.metadataRequest',
  /** Carries the whole record. */
  Response: 'qvn.v1.metadataResponse',
  /** Carries the patches of one change of the record. */
  Update: 'qvn.v1.metadataUpdate',
  /** From the widget: it has loaded. Back from the hub: it has been marked as ready. */
  AppLoaded: 'qvn.v1.appLoaded',
} as const;
