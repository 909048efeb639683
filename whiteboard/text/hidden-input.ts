/** Invisible to the user, but in a place and size that input methods and screen keyboards accept. */
const style = {
  position: 'fixed',
  left: '-200px',
  width: '1px',
  height: '1px',
  padding: '0',
  zIndex: '-100',
  background: 'transparent',
  caretColor: 'transparent',
  color: 'transparent',
  pointerEvents: 'none',
  touchAction: 'none',
  border: 'none',
  outline: 'none',
  resize: 'none',
  userSelect: 'none',
  whiteSpace: 'pre',
  opacity: '0.1',
} as const satisfies Partial<CSSStyleDeclaration>;

/** Makes an invisible text area. It receives the typing for a text that is drawn on the canvas. */
export function makeHiddenInput(): HTMLTextAreaElement {
  const input = document.createElement('textarea');
  input.className = 'hidden-canvas-input';
  input.dir = 'auto';
  input.autofocus = true;
  input.spellcheck = false;
  input.tabIndex = -1;
  for (const name of ['autocapitalize', 'autocomplete', 'autocorrect']) input.setAttribute(name, 'off');
  Object.assign(input.style, style);
  return input;
}
