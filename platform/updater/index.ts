/** Updates an installed program in its folder. */
export { type UpdatedProgram, Updater } from './updater.ts';
