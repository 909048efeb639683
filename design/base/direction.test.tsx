// @vitest-environment jsdom
import styled from '@emotion/styled';
import { useTheme } from '@mui/material/styles';
import { cleanup, render, renderHook, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { FormatterProvider } from '#i18n';
import { DirectionThemeProvider, RtlProvider, useRtl } from './direction.tsx';

// Unmounting leaves the direction of the body as it was, so each test that reads it renders a page
// first.
afterEach(cleanup);

/**
 * Written for left to right. Mirrored, it has a right margin of 12px and is aligned right.
 */
const Shifted = styled.div({ marginLeft: 12, textAlign: 'left' });

/**
 * Returns a component, as the `wrapper` option needs one, not an element.
 */
function inLocale(locale: string) {
  return ({ children }: { children?: ReactNode }) => (
    <FormatterProvider locale={locale} messages={{}}>
      {children}
    </FormatterProvider>
  );
}

function Page() {
  return (
    <RtlProvider>
      <Shifted data-testid="box" data-direction={useTheme().direction} />
    </RtlProvider>
  );
}

// Hebrew stays left to right here, because RtlProvider uses the list for pages. The list for
// components, which useRtl takes by default, does contain "he".
test.each([
  ['ar', 'rtl', { left: '', right: '12px', align: 'right' }],
  ['he', 'ltr', { left: '12px', right: '', align: 'left' }],
  ['en', 'ltr', { left: '12px', right: '', align: 'left' }],
])('a page in %s is drawn %s', (locale, dir, drawn) => {
  render(<Page />, { wrapper: inLocale(locale) });
  expect(document.body.dir).toBe(dir);
  const { marginLeft, marginRight, textAlign } = getComputedStyle(screen.getByTestId('box'));
  expect({ left: marginLeft, right: marginRight, align: textAlign }).toEqual(drawn);
});

// Each direction has its own style cache, so a new language must both change the body and insert
// the box's styles through the other cache. The way back to English uses the first cache again.
test('a page that changes its language changes direction and styles', () => {
  const page = (locale: string) => (
    <FormatterProvider locale={locale} messages={{}}>
      <Page />
    </FormatterProvider>
  );
  const { rerender } = render(page('en'));
  rerender(page('ar'));
  expect(document.body.dir).toBe('rtl');
  expect(getComputedStyle(screen.getByTestId('box')).marginRight).toBe('12px');
  rerender(page('en'));
  expect(document.body.dir).toBe('ltr');
  expect(getComputedStyle(screen.getByTestId('box')).marginLeft).toBe('12px');
});

// A direction given to the provider comes before the locale: "en" alone would give "ltr".
test('the direction of a page follows its language provider, even with English texts', () => {
  render(
    <FormatterProvider locale="en" direction="rtl" messages={{}}>
      <Page />
    </FormatterProvider>,
  );
  expect(document.body.dir).toBe('rtl');
  expect(getComputedStyle(screen.getByTestId('box')).marginRight).toBe('12px');
});

// Without codes, the default list for components applies. Given codes replace that list, so "he"
// is no longer found in ["ar"], and "ar-EG" isn't either, because whole locales are compared.
test.each([
  ['he', undefined, 'rtl'],
  ['he', ['ar'], 'ltr'],
  ['ar', undefined, 'rtl'],
  ['ar-EG', ['ar'], 'ltr'],
])('with the locale %s and the right-to-left codes %s, the direction is %s', (locale, codes, dir) => {
  const { result } = renderHook(() => useRtl(codes), { wrapper: inLocale(locale) });
  expect(result.current.dir).toBe(dir);
  expect(result.current.transformRTL('bottom-end', 'bottom-start')).toBe(dir === 'rtl' ? 'bottom-start' : 'bottom-end');
});

// Covers the two plugins of the right-to-left cache together: the prefixer must leave rules alone,
// and the mirror must still reach declarations inside nested rules.
test('placeholder and read-only selectors, and rules in a media query, are mirrored too', () => {
  const Field = styled.input({
    '&::placeholder': { paddingLeft: 3 },
    '&:read-only': { marginLeft: 4 },
    '@media (min-width: 1px)': { '&:hover, &:focus': { left: 5 } },
  });
  render(
    <RtlProvider>
      <Field />
    </RtlProvider>,
    { wrapper: inLocale('ar') },
  );
  // Reads the inserted rules as text, because the computed style of the field shows neither its
  // placeholder nor its hover and focus states.
  const styles = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules].map((rule) => rule.cssText)).join('');
  expect(styles).toMatch(/::placeholder \{padding-right: 3px;\}/);
  expect(styles).toMatch(/:read-only \{margin-right: 4px;\}/);
  expect(styles).toMatch(/@media \(min-width: 1px\) \{.*:focus \{right: 5px;\}/);
});

// There is no RtlProvider here, so the outer theme is the framework's default one. The direction
// comes from the list for components, which has "he"; spacing comes from the fragment, and the
// palette from the outer theme.
test('a nested theme keeps the other values of the outer theme, and gets its direction from the language', () => {
  const { result } = renderHook(useTheme, {
    wrapper: ({ children }) => (
      <FormatterProvider locale="he" messages={{}}>
        <DirectionThemeProvider theme={{ spacing: (() => '3px') as never }}>{children}</DirectionThemeProvider>
      </FormatterProvider>
    ),
  });
  expect(result.current.direction).toBe('rtl');
  expect(result.current.spacing(1)).toBe('3px');
  expect(result.current.palette.mode).toBe('light');
});
