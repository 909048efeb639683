export { contentOf, type Drafts, resumed, unfinishedList, withDraft } from './drafts.ts';
export * from './editing.ts';
export * from './effects.ts';
export * from './lists.ts';
export * from './new-lists.ts';
export * from './spinner-config.ts';
export * from './stored-text.ts';
export * from './themes.ts';
export * from './validate-data.ts';
