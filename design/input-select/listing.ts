import {
  type AnyOption,
  isDivider,
  type OptionKeys,
  optionLabel,
  optionValue,
  sameOption,
  staysUnfiltered,
} from '../menu/select-option.ts';

/** The options whose label contains the text, ignoring case, with the dividers between them. */
export function searched<Option extends AnyOption>(
  options: readonly Option[],
  text: string,
  keys: OptionKeys,
): Option[] {
  const wanted = inAnyCase(text);
  return options.filter(
    (option) => isDivider(option) || staysUnfiltered(option) || inAnyCase(optionLabel(option, keys)).includes(wanted),
  );
}

/** Lower case turns a Turkish "İ" into "i" and a combining dot. Without the dot, "ist" finds "İstanbul". */
export function inAnyCase(text: string): string {
  return text.toLowerCase().replaceAll('\u0307', '');
}

/** Removes dividers at the start and the end, and repeated ones. */
export function tidyDividers<Option extends AnyOption>(options: readonly Option[]): Option[] {
  const kept: Option[] = [];
  for (const option of options) {
    const last = kept.at(-1);
    if (!isDivider(option) || (last !== undefined && !isDivider(last))) kept.push(option);
  }
  const last = kept.at(-1);
  return last !== undefined && isDivider(last) ? kept.slice(0, -1) : kept;
}

export function overLimit(options: readonly AnyOption[], limit: number | undefined): boolean {
  return limit !== undefined && options.length > limit;
}

/** Positions of the values in `options`, in the order of the values. */
export function indexesOf<Option extends AnyOption>(
  values: readonly (Option | null | undefined)[],
  options: readonly Option[],
  keys: OptionKeys,
  blankOption?: Option,
): number[] {
  return values
    .map((value) => optionValue(value, keys))
    .filter((value) => value !== undefined)
    .map((value) =>
      options.findIndex(
        (option) =>
          !isDivider(option) &&
          !(blankOption && sameOption(option, blankOption)) &&
          optionValue(option, keys) === value,
      ),
    )
    .filter((index) => index >= 0);
}

export type Row<Option> =
  | { kind: 'option'; id: string; option: Option; posInSet: number }
  | { kind: 'divider'; id: string }
  | { kind: 'group'; id: string; name: string };

/** The rows of the list: the blank option first, then the options, grouped below headers if there are groups. */
export function listRows<Option extends AnyOption>(
  id: string,
  options: readonly Option[],
  keys: OptionKeys,
  { blankOption, groupBy }: { blankOption?: Option; groupBy?: (option: Option) => string } = {},
): Row<Option>[] {
  const rows: Row<Option>[] = [];
  let position = 0;
  let posInSet = 0;
  const add = (option: Option) => {
    if (isDivider(option)) rows.push({ kind: 'divider', id: `divider_${position}` });
    else {
      posInSet += 1;
      rows.push({ kind: 'option', id: `${id}_${optionValue(option, keys)}_${position}`, option, posInSet });
    }
    position += 1;
  };
  if (blankOption) add(blankOption);
  if (!groupBy) options.forEach(add);
  else {
    for (const [name, members] of gathered(options, groupBy)) {
      rows.push({ kind: 'group', id: `groupHeader_${name}`, name });
      members.forEach(add);
    }
  }
  return rows;
}

/** Groups the options, in the order in which each group first occurs. */
function gathered<Option>(options: readonly Option[], groupBy: (option: Option) => string): Map<string, Option[]> {
  const groups = new Map<string, Option[]>();
  for (const option of options) {
    const name = groupBy(option);
    groups.set(name, [...(groups.get(name) ?? []), option]);
  }
  return groups;
}

/** The option that an arrow key highlights next, wrapping around. */
export function nextHighlight(
  ids: readonly string[],
  highlighted: string | undefined,
  step: 1 | -1,
): string | undefined {
  const at = highlighted === undefined ? -1 : ids.indexOf(highlighted);
  if (at < 0) return step === 1 ? ids[0] : ids.at(-1);
  return ids[(at + step + ids.length) % ids.length];
}
