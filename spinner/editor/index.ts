export * from './add-edit-list.tsx';
