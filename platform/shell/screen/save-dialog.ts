import type { Point } from '#common';
import type { ToScreen } from '#platform/shell/wire';
import { element } from './element.ts';

type Question = Extract<ToScreen, { type: 'save-dialog' }>;

/** The system's question where to save a file. Nothing is the answer when the person thinks better of it. */
export function askWhereToSave(
  layer: HTMLElement,
  middle: Point,
  question: Question,
  answer: (path: string | undefined) => void,
): void {
  const path = element('input', { value: question.path, spellcheck: false, required: true });
  const cancel = element('button', { type: 'button' }, 'Cancel');
  const form = element(
    'form',
    { method: 'dialog' },
    element('h2', { dir: 'auto' }, question.title || 'Save as'),
    element('label', {}, 'File', path),
    element('div', { className: 'choices' }, cancel, element('button', { type: 'submit', value: 'save' }, 'Save')),
  );
  const dialog = element('dialog', { className: 'save-dialog' }, form);
  cancel.addEventListener('click', () => dialog.close());
  dialog.addEventListener('close', () => {
    dialog.remove();
    answer(dialog.returnValue === 'save' ? withExtension(path.value.trim(), question.extensions) : undefined);
  });
  Object.assign(dialog.style, { left: `${middle.x}px`, top: `${middle.y}px` });
  layer.append(dialog);
  dialog.showModal();
  const name = path.value.lastIndexOf('/') + 1;
  const dot = path.value.lastIndexOf('.');
  path.setSelectionRange(name, dot > name ? dot : path.value.length);
}

export function withExtension(path: string, extensions: readonly string[]): string {
  const first = extensions[0];
  const known = extensions.some((extension) => path.toLowerCase().endsWith(`.${extension.toLowerCase()}`));
  return !first || first === '*' || known ? path : `${path}.${first}`;
}
