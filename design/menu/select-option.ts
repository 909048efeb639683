import type { ReactNode } from 'react';

/** The known fields of an option object. Its value and label may have other names, and further fields are kept. */
export interface TavloSelectOption {
  value?: unknown;
  label?: string;
  /** Class name in the icon font, or an element. Shown before the label. */
  prefixIcon?: ReactNode;
  /** A divider instead of an option. */
  isDivider?: boolean;
  /** Always shown in a filtered list. */
  isNotFiltered?: boolean;
}

/** An object, or a text that is both value and label. */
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

/** Zero and false are values. Only a missing value and an empty text are empty. */
export function isEmpty(value: unknown): value is undefined | null | '' {
  return value === undefined || value === null || value === '';
}

function fieldOf(option: object | null | undefined, key: string): unknown {
  return (option as Record<string, unknown> | null | undefined)?.[key];
}

function knownFields(option: AnyOption): TavloSelectOption {
  return typeof option === 'string' ? {} : (option as TavloSelectOption);
}

/** Whether two options have the same fields. Elements such as icons must be identical. */
export function sameOption(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!isPlain(one) || !isPlain(other)) return false;
  const fields = Object.keys(one);
  return fields.length === Object.keys(other).length && fields.every((field) => sameOption(one[field], other[field]));
}

function isPlain(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !('$$typeof' in value);
}
