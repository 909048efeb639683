// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { TavloMenuItem, type TavloMenuItemProps } from './menu-item.tsx';
import { TavloMenuList } from './menu-list.tsx';

afterEach(cleanup);

test.each<[key: string, TavloMenuItemProps, called: string | undefined]>([
  ['Enter', {}, 'choose'],
  [' ', {}, undefined],
  ['Enter', { checkable: true }, 'close'],
  [' ', { checkable: true }, 'choose'],
])('the key "%s" on an option with %o triggers %s', (key, props, called) => {
  const heard: string[] = [];
  render(
    <TavloMenuList>
      <TavloMenuItem {...props} onClick={() => heard.push('choose')} onCloseRequest={() => heard.push('close')}>
        Ada
      </TavloMenuItem>
    </TavloMenuList>,
  );
  fireEvent.keyDown(screen.getByRole('option'), { key });
  fireEvent.keyUp(screen.getByRole('option'), { key });
  expect(heard).toEqual(called ? [called] : []);
});

test('Space on the delete button deletes the option without scrolling', () => {
  const onDelete = vi.fn();
  render(
    <TavloMenuList>
      <TavloMenuItem deletable value="ada" onDelete={onDelete}>
        Ada
      </TavloMenuItem>
    </TavloMenuList>,
  );
  const button = screen.getByRole('button', { name: 'delete' });
  expect(fireEvent.keyDown(button, { key: ' ' })).toBe(false);
  fireEvent.keyUp(button, { key: ' ' });
  expect(onDelete).toHaveBeenCalledExactlyOnceWith('ada');
});

test('a checkable option without onCloseRequest logs one error', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const menu = (name: string) => (
    <TavloMenuList>
      <TavloMenuItem checkable>{name}</TavloMenuItem>
    </TavloMenuList>
  );
  const { rerender } = render(menu('Ada'));
  rerender(menu('Grace'));
  const message = 'all checkable menu items need `onCloseRequest` prop';
  expect(log.mock.calls.filter(([text]) => text === message)).toHaveLength(1);
  log.mockRestore();
});
