import { createContext, type ReactNode, use, useContext, useMemo } from 'react';
import type { CatalogFamily, Texts } from './catalog-family.ts';
import { createFormatter, type MessageCatalog } from './create-formatter.ts';
import type { Direction, FormatterOf } from './formatter.ts';

export interface FormatterProviderProps {
  /** The language whose plural and number rules apply. */
  locale: string;
  /** The text direction, if the page's differs from that of `locale`. */
  direction?: Direction;
  /** The texts of one or more families. Later ones override earlier ones. */
  messages: Texts | readonly Texts[];
  children?: ReactNode;
}

/** Provides the texts for its children. While texts are loading, the previous content stays visible. */
export function FormatterProvider({ locale, direction, messages, children }: FormatterProviderProps) {
  const layers = [messages].flat().map(readTexts);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of the layers is a dependency
  const formatter = useMemo(
    () => createFormatter(locale, Object.assign({}, ...layers), direction),
    [locale, direction, ...layers],
  );
  return <FormatterContext value={formatter}>{children}</FormatterContext>;
}

/** Returns the texts in a component. If they are still loading, the component suspends. */
export function readTexts(texts: Texts): MessageCatalog {
  return texts instanceof Promise ? use(texts) : texts;
}

/**
 * Returns the formatter, typed with a family's message ids. Outside any provider, it returns the default texts in
 * English.
 */
export function useFormatterOf<Family extends CatalogFamily>(): FormatterOf<Family> {
  return useContext(FormatterContext) as FormatterOf<Family>;
}

const FormatterContext = createContext(createFormatter('en', {}));
