// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { afterEach, expect, test } from 'vitest';
import { TavloTooltip, type TavloTooltipProps } from './tooltip.tsx';

afterEach(cleanup);

const child: ReactElement<{ tabIndex?: number }> = <span data-testid="child">Dice</span>;

test.each<[string, Partial<TavloTooltipProps>, string | null]>([
  ['that opens on focus makes its child a tab stop', {}, '0'],
  ['keeps the tabindex of its child', { children: <span data-testid="child" tabIndex={-1} /> }, '-1'],
  ['without a text makes no tab stop', { title: '' }, null],
  ['that opens on click makes no tab stop', { trigger: 'click' }, null],
  ['that its parent opens makes no tab stop', { open: false, disableFocusListener: true }, null],
])('a tooltip %s', (_, props, tabIndex) => {
  render(
    <TavloTooltip title="Roll the dice" {...props}>
      {props.children ?? child}
    </TavloTooltip>,
  );
  expect(screen.getByTestId('child').getAttribute('tabindex')).toBe(tabIndex);
});

test("custom properties of a tooltip's parts are added to the default ones", () => {
  render(
    <TavloTooltip open title="Dice" slotProps={{ popper: { id: 'mine' }, arrow: { style: { opacity: 0.5 } } }}>
      {child}
    </TavloTooltip>,
  );
  expect(screen.getByRole('tooltip').id).toBe('mine');
  const arrow = document.querySelector<HTMLElement>('.MuiTooltip-arrow');
  expect(arrow?.style).toMatchObject({ opacity: '0.5', direction: 'ltr' });
});
