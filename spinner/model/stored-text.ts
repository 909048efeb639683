import type { SpinnerConfig, SpinnerList } from './spinner-config.ts';

/**
 * Names and items are stored with codes for the characters that once were dangerous, and other readers of the record
 * expect them. The teacher sees and counts what she typed.
 */
export function removeHTMLTag(text: string): string {
  return text
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll(';', '%3B')
    .replace('(', '%28')
    .replace(')', '%29');
}

export function shownText(stored: string): string {
  return stored
    .replaceAll('%28', '(')
    .replaceAll('%29', ')')
    .replaceAll('%3B', ';')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>');
}

export function toStored(config: Partial<SpinnerConfig>): Partial<SpinnerConfig> {
  return withTexts(config, removeHTMLTag);
}

export function fromStored(config: SpinnerConfig): SpinnerConfig {
  return withTexts(config, shownText);
}

function withTexts<Config extends Partial<SpinnerConfig>>(config: Config, change: (text: string) => string): Config {
  if (!config.spinnerList) return config;
  const spinnerList = config.spinnerList.map(
    (list): SpinnerList => ({
      ...list,
      list_name: change(list.list_name),
      list_value: list.list_value.map((item) => ({ ...item, title: change(item.title) })),
    }),
  );
  return { ...config, spinnerList };
}
