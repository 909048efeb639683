/** What a key does in the field of a searchable select, in this order. */
export type FieldCommand = 'close' | 'open' | 'highlight-next' | 'highlight-previous' | 'choose' | 'toggle';

/** Keys that change the text without being a character. */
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
