import { readFileSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { WidgetTypeRecord } from '#hub';

const mediaTypes: Readonly<Record<string, string>> = {
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
};

/** Replaces local icon files in the catalog by data addresses, because pages can't read the files. */
export function inlineCatalogIcons(types: readonly WidgetTypeRecord[]): WidgetTypeRecord[] {
  const inline = (icon: string) =>
    icon.startsWith('file://') || isAbsolute(icon) ? (readAssetAsDataUrl(icon) ?? icon) : icon;
  return types.map((type) => ({
    ...type,
    icon: type.icon && inline(type.icon),
    ...(type.splashIcon && { splashIcon: inline(type.splashIcon) }),
  }));
}

/** Reads a file as a data address. Accepts a path or a "file://" address. */
export function readAssetAsDataUrl(value: string): string | undefined {
  try {
    const path = value.startsWith('file://') ? fileURLToPath(value) : value;
    const mediaType = mediaTypes[path.slice(path.lastIndexOf('.') + 1)] ?? 'application/octet-stream';
    return `data:${mediaType};base64,${readFileSync(path).toString('base64')}`;
  } catch (error) {
    console.warn(`widget-hub-deskhost: could not read asset "${value}"`, error);
    return undefined;
  }
}
