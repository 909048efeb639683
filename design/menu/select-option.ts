import type { ReactNode } from 'react';

/** What the selects know of an option record. Its value and label may stand under other keys; other fields ride along. */
export interface TavloSelectOption {
  value?: unknown;
  label?: string;
  /** The class of a glyph, or anything else to draw before the label. */
  prefixIcon?: ReactNode;
  /** A line between options rather than an option. */
  isDivider?: boolean;
  /** Stays in a searched list whatever the typed text. */
  isNotFiltered?: boolean;
}

/** An option is a record, or a plain text that is both its value and its label. */
export type AnyOption = object | string;

export interface OptionKeys {
  value: string;
  label: string;
}

export function optionKeys(value: string | undefined, label: string | undefined): OptionKeys {
  return { value: value || 'value', label: label || 'label' };
}

export function optionValue(option: AnyOption | null | undefined, keys: OptionKeys): unknown {
  return typeof option === 'string' ? option : fieldOf(option, keys.value);
}

export function optionLabel(option: AnyOption | null | undefined, keys: OptionKeys): string {
  const label = typeof option === 'string' ? option : fieldOf(option, keys.label);
  return isEmpty(label) ? '' : String(label);
}

export function isDivider(option: AnyOption): boolean {
  return Boolean(knownFields(option).isDivider);
}

export function prefixIconOf(option: AnyOption | null | undefined): ReactNode {
  return option ? knownFields(option).prefixIcon : undefined;
}

export function staysUnfiltered(option: AnyOption): boolean {
  return Boolean(knownFields(option).isNotFiltered);
}

/** Zero and false are values; only what is missing or an empty text is none. */
export function isEmpty(value: unknown): value is undefined | null | '' {
  return value === undefined || value === null || value === '';
}

function fieldOf(option: object | null | undefined, key: string): unknown {
  return (option as Record<string, unknown> | null | undefined)?.[key];
}

function knownFields(option: AnyOption): TavloSelectOption {
  return typeof option === 'string' ? {} : (option as TavloSelectOption);
}

/** Whether two options say the same, field by field. Drawn things such as icons count as the same only when they are. */
export function sameOption(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isPlain(one) || !isPlain(other)) return false;
  const fields = Object.keys(one);
  return fields.length === Object.keys(other).length && fields.every((field) => sameOption(one[field], other[field]));
}

function isPlain(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !('$$typeof' in value);
}
