import { type KeyboardEvent, useEffect, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';

const longestName = 128;

/** The board's name, which is written where it stands. */
export function BoardName() {
  const { formatMessage } = useFormatter();
  const { board, state: name } = useBoard(({ metadata }) => metadata.name);
  const isReadonly = useBoard(({ editor }) => editor.isReadonly).state;
  const [text, setText] = useState(name);
  useEffect(() => setText(name), [name]);

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Escape') setText(name);
    // The field lets go of the keyboard once it has another text.
    if (event.key === 'Enter' || event.key === 'Escape') setTimeout(() => (event.target as HTMLInputElement).blur());
  };
  return (
    <input
      className="BoardName"
      aria-label={formatMessage({ id: 'name.label' })}
      placeholder={formatMessage({ id: 'name.none' })}
      value={text}
      maxLength={longestName}
      readOnly={isReadonly}
      autoComplete="off"
      spellCheck={false}
      onChange={({ target }) => setText(target.value)}
      onKeyDown={press}
      onBlur={() => {
        if (text !== name) board.sdk.metadata.setName(text.trim());
        // Signs that no file may bear go, and the name may be the same then.
        setText(board.sdk.metadata.name);
      }}
    />
  );
}
