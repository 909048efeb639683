/** Ids of elements that several modules use. */
export const ElementId = {
  spinButton: 'spinnerCircleInner',
  spinnerListButton: 'SpinnerListButton',
  settingsDrawerIcon: 'settings-drawer-icon',
  spinnerListPopover: 'spinnerList-popover',
  createInPopover: 'spinnerList-createNew-button',
  editSettingsScreen: 'edit-settings-screen',
  closeEditMode: 'close-edit-mode',
  spinDurationControl: 'scaleSelect-spin-duration',
  addEditListScreen: 'add-new-list-screen',
  importListButton: 'import-list-title',
  listTitleInput: 'list-title',
  newItemInput: 'new-input',
  deleteListButton: 'delete-list-btn',
  cancelListButton: 'list-add-cancel-button',
  saveListButton: 'list-add-save-button',
  importBackButton: 'import-back-button',
  importNameInput: 'import-list-name',
  confirmYesButton: 'yes-btn',
  confirmNoButton: 'no-btn',
} as const;

export const itemInputId = (index: number) => `existing-input-${index}`;
export const itemDeleteId = (index: number) => `existing-delete-${index}`;
export const themeSwatchId = (index: number) => `theme-style-rect-${index}`;
