// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { modalContentText, TavloTypography, type TavloTypographyProps } from './typography.tsx';

// Without this the text of an earlier case stays in the document, and getByText throws when it
// finds several matches.
afterEach(cleanup);

/**
 * Reads the result back from the page as tag, own classes and computed font, in the order of the
 * expected arrays.
 */
function drawn() {
  const element = screen.getByText('Text');
  const { fontSize, lineHeight, fontWeight } = getComputedStyle(element);
  // Drops the classes that the framework and its style engine add, so that only this library's
  // names are compared.
  const names = [...element.classList].filter((name) => name.startsWith('Tavlo'));
  return [element.localName, names.join(' '), `${fontSize}/${lineHeight} ${fontWeight}`];
}

// The last row has no variant: it gets the root class alone and keeps the framework's default
// font.
test.each<[TavloTypographyProps, string[]]>([
  [{ variant: 'headerB' }, ['h2', 'TavloTypography-root TavloTypography-h2', '48px/56px 300']],
  [{ variant: 'subtitleA' }, ['h6', 'TavloTypography-root TavloTypography-subtitle1', '18px/24px 400']],
  [{ variant: 'subtitleC' }, ['p', 'TavloTypography-root TavloTypography-subtitle3', '14px/24px 600']],
  [{ variant: 'body' }, ['p', 'TavloTypography-root TavloTypography-body', '14px/24px 400']],
  [{ variant: 'body', componentType: 'span' }, ['span', 'TavloTypography-root TavloTypography-body', '14px/24px 400']],
  [{ variant: 'button3' }, ['span', 'TavloTypography-root TavloTypography-button3', '14px/19px 600']],
  [{}, ['p', 'TavloTypography-root', '1rem/1.5 400']],
])('a text with %o has the right element, classes and font', (props, expected) => {
  render(<TavloTypography {...props}>Text</TavloTypography>);
  expect(drawn()).toEqual(expected);
});

test('the text of a dialog is body text', () => {
  // Called as a plain function, which works because it uses no hooks itself.
  render(modalContentText({ children: 'Text' }));
  expect(drawn()).toEqual(['p', 'TavloTypography-root TavloTypography-body', '14px/24px 400']);
});
