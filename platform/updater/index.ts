/** Brings a newer version of an installed program into its folder. */
export { type UpdatedProgram, Updater } from './updater.ts';
