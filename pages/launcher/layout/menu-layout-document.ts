import { isRecord, SecureStorageConstant } from '#common';
import { bridged } from '../../bridged-window.ts';

/** The position of the tools between the user button and the More button. The values are stored. */
export const AppsContainerPosition = { Left: 'Left', Center: 'Center', Right: 'Right' } as const;
export type AppsContainerPosition = (typeof AppsContainerPosition)[keyof typeof AppsContainerPosition];

/** A teacher's arrangement of the launcher. */
export interface MenuLayout {
  menuBarToolIds: readonly string[];
  appsMenuToolIds: readonly string[];
  appsMenuPosition: string;
}

/** All teachers' arrangements, by e-mail address. Unknown fields are preserved. */
export interface MenuLayoutDocument {
  layouts?: Readonly<Record<string, unknown>>;
  [field: string]: unknown;
}

/**
 * Returns the stored document, or undefined if there is none. Rejects if it can't be read, because writing a new one
 * would delete the layouts of all other teachers.
 */
export async function readMenuLayoutDocument(): Promise<MenuLayoutDocument | undefined> {
  const answer = await storage(SecureStorageConstant.ACTION_READ, '');
  if (!answer || answer === SecureStorageConstant.FILE_NOT_FOUND) return undefined;
  const document: unknown = JSON.parse(answer);
  if (!isRecord(document)) throw new Error('The stored menu layout is no record');
  return document;
}

export async function writeMenuLayoutDocument(document: MenuLayoutDocument): Promise<void> {
  const answer = await storage(SecureStorageConstant.ACTION_SET, JSON.stringify(document));
  if (answer !== SecureStorageConstant.SUCCESS) throw new Error(answer);
}

export function layoutOf(document: MenuLayoutDocument | undefined, key: string): MenuLayout | undefined {
  const layouts = document?.layouts;
  return isRecord(layouts) && Object.hasOwn(layouts, key) ? validateMenuLayout(layouts[key]) : undefined;
}

export function withLayout(
  document: MenuLayoutDocument | undefined,
  key: string,
  layout: MenuLayout,
): MenuLayoutDocument {
  const others = isRecord(document?.layouts) ? document.layouts : {};
  return { ...document, layouts: { ...others, [key]: layout } };
}

/** Returns the usable part of a stored entry. */
export function validateMenuLayout(entry: unknown): MenuLayout | undefined {
  if (!isRecord(entry)) return undefined;
  const { menuBarToolIds, appsMenuToolIds, appsMenuPosition } = entry;
  if (!Array.isArray(menuBarToolIds) || !Array.isArray(appsMenuToolIds)) return undefined;
  return {
    menuBarToolIds: menuBarToolIds.filter(isText),
    appsMenuToolIds: appsMenuToolIds.filter(isText),
    appsMenuPosition: isText(appsMenuPosition) ? appsMenuPosition : '',
  };
}

export function readPosition(text: string | undefined): AppsContainerPosition {
  return Object.values(AppsContainerPosition).find((position) => position === text) ?? AppsContainerPosition.Center;
}

function storage(action: string, value: string): Promise<string> {
  const { deskhost } = bridged;
  if (!deskhost) return Promise.reject(new Error('This page was opened outside the suite'));
  return deskhost.secureStorageAction(SecureStorageConstant.MODULE_MENU_LAYOUT, action, value);
}

function isText(value: unknown): value is string {
  return typeof value === 'string';
}
