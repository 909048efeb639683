interface Writing {
  readonly stop: string;
  readonly blank: string;
}

const defaultWriting: Writing = { stop: '.', blank: ' ' };
const writings: Readonly<Record<string, Writing>> = {
  ja: { stop: '。', blank: '' },
  zh: { stop: '。', blank: '' },
  th: { stop: '', blank: ' ' },
};

/** How a language ends a sentence and separates it from the next one. */
export function writingOf(locale: string): Writing {
  return writings[locale.split('-')[0]!] ?? defaultWriting;
}
