import type { SpinnerConfig, SpinnerItem, SpinnerList } from './spinner-config.ts';
import { colored } from './themes.ts';

/**
 * Names and items are stored with some characters escaped, as other programs expect. The teacher sees what she typed.
 * If unescaping wouldn't restore that, because she typed an escape sequence herself, the original text is stored, too.
 */
interface StoredItem extends SpinnerItem {
  typed?: string;
}

interface StoredList extends SpinnerList {
  typed_name?: string;
  /** The date at which each item was added or removed, for merging copies. Missing if no item has changed. */
  names?: unknown;
}

export function removeHTMLTag(text: string): string {
  return text
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll(';', '%3B')
    .replace('(', '%28')
    .replace(')', '%29');
}

function shownText(stored: string): string {
  return stored
    .replaceAll('%28', '(')
    .replaceAll('%29', ')')
    .replaceAll('%3B', ';')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>');
}

export function toStored(config: Partial<SpinnerConfig>): Partial<SpinnerConfig> {
  return withLists(config, (list): StoredList => {
    const list_value = list.list_value.map(
      (item): StoredItem => ({ ...item, title: removeHTMLTag(item.title), typed: beyondCodes(item.title) }),
    );
    return { ...list, list_name: removeHTMLTag(list.list_name), typed_name: beyondCodes(list.list_name), list_value };
  });
}

export function fromStored(config: SpinnerConfig): SpinnerConfig {
  return withLists(config, ({ typed_name, ...list }: StoredList) => {
    const list_value = list.list_value.map(({ typed, ...item }: StoredItem) => ({
      ...item,
      title: typedText(item.title, typed),
    }));
    return {
      ...list,
      list_name: typedText(list.list_name, typed_name),
      // Items that were added in two windows may have the same colour side by side.
      list_value: list.names ? colored(list_value, list.style?.id) : list_value,
    };
  });
}

function beyondCodes(text: string): string | undefined {
  return shownText(removeHTMLTag(text)) === text ? undefined : text;
}

/** Ignores the typed text if another program has changed the stored one since. */
function typedText(stored: string, typed: unknown): string {
  return typeof typed === 'string' && removeHTMLTag(typed) === stored ? typed : shownText(stored);
}

function withLists<Config extends Partial<SpinnerConfig>>(
  config: Config,
  change: (list: SpinnerList) => SpinnerList,
): Config {
  return config.spinnerList ? { ...config, spinnerList: config.spinnerList.map(change) } : config;
}
