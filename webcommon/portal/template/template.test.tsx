// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import type { CatalogFamily } from '#i18n';
import { portalMessages } from '#i18n/portal';
import { PortalLanguageProvider } from '#webcommon';
import { ErrorPage } from './error-page.tsx';
import { TavloTemplateContent, type TavloTemplateContentProps } from './page-content.tsx';
import { TavloGrid } from './page-grid.tsx';
import { TavloTitle } from './page-title.tsx';

// Rendered pages would otherwise stay in the document, and queries by role in the next test would
// find their headings and buttons too.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/** Renders in a window of the given width. */
function draw(content: ReactNode, width = 1280) {
  // Answers a `max-width` query from the simulated width: for a limit of 800 px, 600 matches and
  // 1280 doesn't. A query without such a limit gives NaN, and a comparison with NaN is false.
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: width <= Number(/max-width:(\d+)px/.exec(query)?.[1]),
    // The width stays the same during a test, so listeners have nothing to hear.
    addEventListener: () => {},
    removeEventListener: () => {},
  }));
  // The back button takes its label from these messages, and a test finds it by the English word.
  return render(
    <PortalLanguageProvider locale="en" texts={portalMessages as CatalogFamily}>
      {content}
    </PortalLanguageProvider>,
  );
}

const primary: TavloTemplateContentProps = { pageTitle: 'Devices', titleProps: { level: 'primary' } };

// Each row has a name, the props, the window's width and the expected heading. Undefined means
// that there must be no heading at all.
test.each<[string, TavloTemplateContentProps, number, string | undefined]>([
  ['a wide page shows its title', primary, 1280, 'Devices'],
  ['a narrow page shows no title, because the bar above it does', primary, 600, undefined],
  [
    'a narrow page shows its description instead of the title',
    { ...primary, titleInfo: 'Panels in use' },
    600,
    'Panels in use',
  ],
  ['a narrow page of the second level shows its title', { pageTitle: 'Devices' }, 600, 'Devices'],
])('%s', (_, props, width, title) => {
  draw(<TavloTemplateContent {...props} />, width);
  // `queryByRole` throws if it finds several headings, so this also fails if the title and the
  // description both appear as headings.
  expect(screen.queryByRole('heading')?.textContent).toBe(title);
});

// The expected pair is the element's id and role, with null for a missing role attribute.
test.each<[string, TavloTemplateContentProps, [id: string, role: string | null]]>([
  [
    'by default, the content is the main region and the target of the skip link',
    { id: 'mine' },
    ['tavlo-main', 'main'],
  ],
  ['content that isn’t the target of the skip link keeps its own id', { id: 'mine', skipTo: false }, ['mine', null]],
  [
    'content that isn’t the target of the skip link can still be the main region',
    { id: 'mine', skipTo: false, role: 'main' },
    ['mine', 'main'],
  ],
])('%s', (_, props, expected) => {
  // The class is the only fixed mark of the element, as its id and role are what the cases vary.
  const region = draw(<TavloTemplateContent {...props} />).container.querySelector('.TavloTemplate-content')!;
  expect([region.id, region.getAttribute('role')]).toEqual(expected);
});

test('a caller’s class is added to the grid’s other classes', () => {
  const { container } = draw(<TavloGrid container className="mine" classes={{ root: 'root' }} />);
  // Checks only that both classes are present; their order and further classes don't matter.
  expect([...container.querySelector('.TavloGrid')!.classList]).toEqual(expect.arrayContaining(['root', 'mine']));
});

test('only titles of the second level have a back button, which works by click and Enter', () => {
  const onBack = vi.fn();
  const onKeyDown = vi.fn();
  draw(
    <>
      <TavloTitle text="First" level="primary" onBack={onBack} />
      <TavloTitle text="Second" onBack={onBack} onKeyDown={onKeyDown} />
    </>,
  );
  // `getByRole` throws if there is more than one match, so an arrow on the primary title would
  // fail here.
  const arrow = screen.getByRole('button', { name: 'Back' });
  fireEvent.click(arrow);
  fireEvent.keyDown(arrow, { key: 'Enter' });
  expect(onBack).toHaveBeenCalledTimes(2);
  // Enter on the arrow must not reach the title's own key handler.
  expect(onKeyDown).not.toHaveBeenCalled();
});

test('the browser tab has the title of an error page while that is shown', () => {
  const page = draw(<ErrorPage error="No such device" message="It was removed." onBack={() => {}} />);
  expect(document.title).toBe('No such device - Quilvane');
  expect(screen.getByRole('heading', { level: 1 }).textContent).toBe('No such device');
  // Unmounting has to bring back the plain title, or the next page would carry the error's name.
  page.unmount();
  expect(document.title).toBe('Quilvane');
});
