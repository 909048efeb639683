import { AppTelemetry, type Telemetry } from '#webcommon';

/** Names of events and properties in the usage statistics. Settings define their own. */
const properties = {
  spinnerName: 'Spinner Name',
  isImported: 'Is Imported',
  dateCreated: 'Date Created',
  dateUpdated: 'Date Updated',
  listItemsTotal: 'List Items Total',
  listItemsEdited: 'List Items Edited',
  listItemsAdded: 'List Items Added',
  listItemsDeleted: 'List Items Deleted',
  listItemsPasted: 'List Items Pasted',
  colorSelected: 'color_selected',
  totalLists: 'Total Lists',
  fileFormatRejected: 'File Format Rejected',
  fileFormatImported: 'File Format Imported',
} as const;

const events = {
  openApplication: 'Open Application',
  closeApplication: 'Spinner Closed',
  closeAdditional: 'Close Additional Spinner',
  installPwa: 'Install PWA',
  spinnerOpened: 'Spinner Opened',
  spinWheel: 'Spin the wheel',
  createSpinner: 'Create New Spinner',
  editSpinner: 'Edit Spinner',
  spinnerDeleted: 'Spinner Deleted',
  additionalSpinner: 'Additional Spinner Opened',
  themeSelected: 'Theme Selected',
  importFileRejected: 'Import File Rejected',
  importFileSuccess: 'Import File Success',
  deleteImportFile: 'Delete import file',
} as const;

export type SpinnerTelemetry = ReturnType<typeof spinnerTelemetry>;

export function spinnerTelemetry(telemetry: Telemetry) {
  return new AppTelemetry(telemetry, { events, properties });
}
