import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';

const maxCodeLength = 12;

/** The teacher's project code. It stays the same from lesson to lesson. */
export function ProjectCode() {
  const { formatMessage } = useFormatter();
  const [code, setCode] = useState('');
  const kept = useRef('');
  useEffect(() => {
    board.host.readProjectCode().then(
      (read) => {
        kept.current = read;
        setCode(read);
      },
      (error) => console.error('The project code can’t be read:', error),
    );
  }, []);

  const save = useEffectEvent(() => {
    const next = code.trim();
    if (next === kept.current) return;
    kept.current = next;
    board.host.saveProjectCode(next).catch((error) => console.error('The project code can’t be kept:', error));
  });
  // A tap on the board removes the field before it loses the focus.
  useEffect(() => () => save(), []);

  return (
    <TavloInput
      label={formatMessage({ id: 'share.projectCode' })}
      value={code}
      inputProps={{ maxLength: maxCodeLength, autoComplete: 'off' }}
      onChange={({ target }) => setCode(target.value)}
      onBlur={() => save()}
    />
  );
}
