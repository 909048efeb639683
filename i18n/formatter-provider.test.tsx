// @vitest-environment jsdom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { type ReactNode, useEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import {
  type CatalogFamily,
  catalogFamily,
  type Formatter,
  FormatterProvider,
  type MessageCatalog,
  useFormatterOf,
} from '#i18n';

const useFormatter = useFormatterOf<CatalogFamily>;

const messages = {
  greeting: 'Hello {name}, it is {year}',
  blank: '',
  copied: '<b>{title}:</b> Copied to clipboard.',
  contact: 'Please contact {support}.',
  found: '{count, plural, =0 {nothing found} one {# option found} other {# options found}}',
  quoted: "Don't write '{name}' here",
  broken: 'Open {name',
};

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

function formatterFor(locale = 'en'): Formatter {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <FormatterProvider locale={locale} messages={messages}>
      {children}
    </FormatterProvider>
  );
  return renderHook(useFormatter, { wrapper }).result.current;
}

function Notices() {
  const { formatMessage } = useFormatter();
  return (
    <>
      <p>{formatMessage({ id: 'copied' }, { title: 'Screen', b: (text) => <strong>{text}</strong> })}</p>
      <p>{formatMessage({ id: 'contact' }, { support: <a href="/help">Support</a> })}</p>
    </>
  );
}

test.each([
  ['values replace names, numbers as plain digits', 'greeting', { name: 'Ada', year: 2031 }, 'Hello Ada, it is 2031'],
  ['without values, the text stays as stored', 'greeting', undefined, 'Hello {name}, it is {year}'],
  ['without values, quotes stay too', 'quoted', undefined, "Don't write '{name}' here"],
  ['a blank text is empty, without values', 'blank', undefined, ''],
  ['a blank text is empty, with values', 'blank', { name: 'Ada' }, ''],
  ['an exact number is preferred to a plural form', 'found', { count: 0 }, 'nothing found'],
  ['a count of 1 uses the singular', 'found', { count: 1 }, '1 option found'],
  ['a count of 12 uses the plural', 'found', { count: 12 }, '12 options found'],
  ['an unset value shows nothing', 'greeting', { name: undefined, year: 0 }, 'Hello , it is 0'],
])('%s', (_, id, values: Record<string, string | number | undefined> | undefined, expected) => {
  expect(formatterFor().formatMessage({ id, defaultMessage: 'not this' }, values)).toBe(expected);
});

test('a plural form that the text lacks is replaced by "other"', () => {
  expect(formatterFor('uk').formatMessage({ id: 'found' }, { count: 3 })).toBe('3 options found');
});

test('an unknown id shows its default text, or the id if there is none', () => {
  const { formatMessage } = formatterFor();
  expect(formatMessage({ id: 'menu.swapped', defaultMessage: '{item} swapped' }, { item: 'Timer' })).toBe(
    'Timer swapped',
  );
  expect(formatMessage({ id: 'menu.swapped' })).toBe('menu.swapped');
  expect(formatMessage({ id: 'constructor' })).toBe('constructor');
});

test('tags and links in a text are rendered without React warnings', () => {
  const complaints = vi.spyOn(console, 'error');
  render(
    <FormatterProvider locale="en" messages={messages}>
      <Notices />
    </FormatterProvider>,
  );
  expect(screen.getByText('Screen:').tagName).toBe('STRONG');
  expect(screen.getByText('Screen:').parentElement?.textContent).toBe('Screen: Copied to clipboard.');
  expect(screen.getByRole('link').parentElement?.textContent).toBe('Please contact Support.');
  expect(complaints).not.toHaveBeenCalled();
});

test('while the texts of a new language load, the page keeps the previous language', async () => {
  const page = (locale: string, greeting: string | Promise<MessageCatalog>) => (
    <FormatterProvider locale={locale} messages={[messages, typeof greeting === 'string' ? { greeting } : greeting]}>
      <Greeting />
    </FormatterProvider>
  );
  let arrive = (_: MessageCatalog) => {};
  const german = new Promise<MessageCatalog>((resolve) => {
    arrive = resolve;
  });
  const { container, rerender } = render(page('en', 'Hello'));
  await act(async () => rerender(page('de', german)));
  expect(container.textContent).toBe('Hello 1,234.5 a and b');
  await act(async () => arrive({ greeting: 'Guten Tag' }));
  expect(container.textContent).toBe('Guten Tag 1.234,5 a und b');
});

test('a page that opens before its texts have loaded shows them afterwards, without React warnings', async () => {
  // Without the test environment's control of rendering, as in a real page.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  const complaints = vi.spyOn(console, 'error');
  const { texts } = catalogFamily({
    english: { greeting: 'Hello' },
    languages: ['en', 'de'],
    files: { './de.json': () => new Promise((resolve) => setTimeout(resolve, 20, { greeting: 'Guten Tag' })) },
  });
  const root = createRoot(document.createElement('div'));
  const shown = vi.fn();
  root.render(<GermanPage texts={texts} onShown={shown} />);
  await expect.poll(() => shown).toHaveBeenCalledWith('Guten Tag');
  expect(complaints).not.toHaveBeenCalled();
  root.unmount();
  vi.unstubAllGlobals();
});

function GermanPage({ texts, onShown }: { texts: CatalogFamily['texts']; onShown: (text: string) => void }) {
  return (
    <FormatterProvider locale="de" messages={texts('de')}>
      <Said onShown={onShown} />
    </FormatterProvider>
  );
}

function Said({ onShown }: { onShown: (text: string) => void }) {
  const text = useFormatter().formatMessage({ id: 'greeting' });
  useEffect(() => onShown(text), [text, onShown]);
  return text;
}

function Greeting() {
  const { formatMessage, formatNumber, formatList } = useFormatter();
  return `${formatMessage({ id: 'greeting' })} ${formatNumber(1234.5)} ${formatList(['a', 'b'])}`;
}

test('a missing value leaves a gap and a broken text shows as stored, each logged once', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { formatMessage } = formatterFor('de');
  for (const _ of [1, 2]) {
    expect(formatMessage({ id: 'copied' }, { title: 'Screen' })).toBe('Screen: Copied to clipboard.');
    expect(formatMessage({ id: 'broken' }, { name: 'Timer' })).toBe('Open {name');
  }
  expect(log.mock.calls.map(([text]) => text)).toEqual([
    expect.stringContaining('"copied" (de) was asked for without b'),
    expect.stringContaining('"broken" (de) can\'t be formatted'),
  ]);
});
