import type { Telemetry } from '#webcommon';

/** What the usage statistics call the properties of an event. */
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
  celebrationSelected: 'Celebration Selected',
  soundSelected: 'Sound Selected',
  spinDuration: 'Spin Duration',
  colorSelected: 'color_selected',
  repeatSelection: 'Repeat Selection',
  displaySelection: 'Display Selection',
  totalLists: 'Total Lists',
  fileFormatRejected: 'File Format Rejected',
  fileFormatImported: 'File Format Imported',
} as const;

const events = {
  openApplication: 'Open Application',
  spinnerOpened: 'Spinner Opened',
  spinWheel: 'Spin the wheel',
  createSpinner: 'Create New Spinner',
  editSpinner: 'Edit Spinner',
  spinnerDeleted: 'Spinner Deleted',
  additionalSpinner: 'Additional Spinner Opened',
  celebration: 'Celebration Selected',
  soundSelected: 'Sound Selected',
  spinDuration: 'Spin Duration',
  themeSelected: 'Theme Selected',
  repeatSelection: 'Repeat Selection',
  displaySelection: 'Display Selection',
  importFileRejected: 'Import File Rejected',
  importFileSuccess: 'Import File Success',
  deleteImportFile: 'Delete import file',
} as const;

type Properties = { [Name in keyof typeof properties]?: string | number | boolean | Date };

export class SpinnerTelemetry {
  readonly #telemetry: Telemetry;

  constructor(telemetry: Telemetry) {
    this.#telemetry = telemetry;
  }

  send(event: keyof typeof events, values: Properties = {}): void {
    const named = Object.entries(values).map(([name, value]) => [properties[name as keyof Properties], written(value)]);
    this.#telemetry.track(events[event], Object.fromEntries(named));
  }
}

/** "True" for a boolean, "05-Mar-2031" for a day. */
function written(value: string | number | boolean | Date): string | number {
  if (typeof value === 'boolean') return value ? 'True' : 'False';
  if (!(value instanceof Date)) return value;
  const [month, day, year] = value
    .toLocaleDateString('en-US', { day: '2-digit', month: 'short', year: 'numeric' })
    .split(/,? /);
  return [day, month, year].join('-');
}
