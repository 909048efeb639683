/** Commands that keys give in the text field of a searchable select, in order of precedence. */
export type FieldCommand = 'close' | 'open' | 'highlight-next' | 'highlight-previous' | 'choose' | 'toggle';

/** Keys that change the text but aren't characters. */
const editingKeys = new Set(['Delete', 'Clear', 'Cut', 'Backspace', 'EraseEof', 'Paste', 'Redo', 'Undo']);

export function fieldCommands(key: string, state: { menuOpen: boolean; multiSelect: boolean }): FieldCommand[] {
  const { menuOpen, multiSelect } = state;
  switch (key) {
    case 'Escape':
      return menuOpen ? ['close'] : [];
    case 'Enter':
      if (!multiSelect) return ['choose'];
      return menuOpen ? ['close'] : [];
    case 'ArrowDown':
      return ['open', 'highlight-next'];
    case 'ArrowUp':
      return ['open', 'highlight-previous'];
    case ' ':
      return multiSelect ? ['open', 'toggle'] : ['open'];
    default:
      return key.length === 1 || editingKeys.has(key) ? ['open'] : [];
  }
}
