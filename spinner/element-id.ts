/** The controls that the keyboard reaches, by the ids of their elements. */
export const ElementId = {
  spinButton: 'spinnerCircleInner',
  spinnerListButton: 'SpinnerListButton',
  addWindowIcon: 'add-pwa-icon',
  settingsDrawerIcon: 'settings-drawer-icon',
  spinnerListPopover: 'spinnerList-popover',
  createInPopover: 'spinnerList-createNew-button',
  editSettingsScreen: 'edit-settings-screen',
  closeEditMode: 'close-edit-mode',
  settingsTab: 'simple-tab-0',
  stylesTab: 'simple-tab-1',
  celebrationSelect: 'settings-celebration-dropdown',
  soundSelect: 'settings-sound-dropdown',
  /** The scale makes the id of its group from this one. */
  spinDuration: 'spin-duration',
  spinDurationControl: 'scaleSelect-spin-duration',
  displaySelection: 'display-selection',
  noRepeat: 'no-repeat',
  addEditListScreen: 'add-new-list-screen',
  importListButton: 'import-list-title',
  listTitleInput: 'list-title',
  newItemInput: 'new-input',
  addItemButton: 'add-item-button',
  deleteListButton: 'delete-list-btn',
  cancelListButton: 'list-add-cancel-button',
  saveListButton: 'list-add-save-button',
  importBackButton: 'import-back-button',
  importNameInput: 'import-list-name',
  downloadTemplateButton: 'download-button',
  browseFileButton: 'importcsv-browsebutton',
  confirmYesButton: 'yes-btn',
  confirmNoButton: 'no-btn',
} as const;

export const itemInputId = (index: number) => `existing-input-${index}`;
export const itemDeleteId = (index: number) => `existing-delete-${index}`;
export const themeSwatchId = (index: number) => `theme-style-rect-${index}`;
