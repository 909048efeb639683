export {
  type Drafts,
  draftKey,
  draftsOfList,
  resumed,
  unfinishedList,
  unfinishedNewList,
  withDraft,
} from './drafts.ts';
export * from './editing.ts';
export * from './lists.ts';
export * from './new-lists.ts';
export * from './spinner-config.ts';
export * from './spinner-formatter.ts';
export * from './spinner-settings.ts';
export * from './stored-text.ts';
export * from './themes.ts';
export * from './validate-data.ts';
