import { createContext, type ReactNode, use, useContext, useMemo } from 'react';
import type { CatalogFamily, Texts } from './catalog-family.ts';
import { createFormatter, type MessageCatalog } from './create-formatter.ts';
import type { Direction, FormatterOf } from './formatter.ts';

export interface FormatterProviderProps {
  /** Whose plural and number rules the texts follow. */
  locale: string;
  /** Given where the page doesn't run as `locale` does. */
  direction?: Direction;
  /** The texts of one family or of several, each laid over the one before it. */
  messages: Texts | readonly Texts[];
  children?: ReactNode;
}

/** Gives the content below it its texts. While these are on their way, what was drawn before stays. */
export function FormatterProvider({ locale, direction, messages, children }: FormatterProviderProps) {
  const layers = [messages].flat().map(readTexts);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of the layers is a dependency
  const formatter = useMemo(
    () => createFormatter(locale, Object.assign({}, ...layers), direction),
    [locale, direction, ...layers],
  );
  return <FormatterContext value={formatter}>{children}</FormatterContext>;
}

/** For a component that draws: it waits for texts that are on their way. */
export function readTexts(texts: Texts): MessageCatalog {
  return texts instanceof Promise ? use(texts) : texts;
}

/** The formatter with the ids of a family. Outside any provider every text is its default text, in English. */
export function useFormatterOf<Family extends CatalogFamily>(): FormatterOf<Family> {
  return useContext(FormatterContext) as FormatterOf<Family>;
}

const FormatterContext = createContext(createFormatter('en', {}));
