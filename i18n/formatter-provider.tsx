import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { createFormatter, type MessageCatalog } from './create-formatter.ts';
import type { Formatter } from './formatter.ts';

export interface FormatterProviderProps {
  locale: string;
  messages: MessageCatalog;
  children?: ReactNode;
}

/** Gives the content below it the texts of `messages`, by the plural and number rules of `locale`. */
export function FormatterProvider({ locale, messages, children }: FormatterProviderProps) {
  const formatter = useMemo(() => createFormatter(locale, messages), [locale, messages]);
  return <FormatterContext value={formatter}>{children}</FormatterContext>;
}

/** Outside any provider every text is its default text, in English. */
export function useFormatter(): Formatter {
  return useContext(FormatterContext);
}

const FormatterContext = createContext(createFormatter('en', {}));
