import { type KeyboardEvent, useEffect, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';

const maxNameLength = 128;

/** The board's name, which can be edited in place. */
export function BoardName() {
  const { formatMessage } = useFormatter();
  const { board, state: name } = useBoard(({ metadata }) => metadata.name);
  const isReadonly = useBoard(({ editor }) => editor.isReadonly).state;
  const [text, setText] = useState(name);
  useEffect(() => setText(name), [name]);

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Escape') setText(name);
    // Only after the new text is set, because leaving the field saves its text.
    if (event.key === 'Enter' || event.key === 'Escape') setTimeout(() => (event.target as HTMLInputElement).blur());
  };
  return (
    <input
      className="BoardName"
      aria-label={formatMessage({ id: 'name.label' })}
      placeholder={formatMessage({ id: 'name.none' })}
      value={text}
      maxLength={maxNameLength}
      readOnly={isReadonly}
      autoComplete="off"
      spellCheck={false}
      onChange={({ target }) => setText(target.value)}
      onKeyDown={press}
      onBlur={() => {
        if (text !== name) board.sdk.metadata.setName(text.trim());
        // The name may have lost characters that file names can't have. If it is unchanged then, there is no event.
        setText(board.sdk.metadata.name);
      }}
    />
  );
}
