import { useEffect, useState } from 'react';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';

const longestCode = 12;

/** The code of the teacher's project, which stays from lesson to lesson. */
export function ProjectCode() {
  const { formatMessage } = useFormatter();
  const [code, setCode] = useState('');
  useEffect(() => {
    board.host.readProjectCode().then(setCode, (error) => console.error('The project code can’t be read:', error));
  }, []);
  const save = () => {
    board.host.saveProjectCode(code.trim()).catch((error) => console.error('The project code can’t be kept:', error));
  };
  return (
    <TavloInput
      label={formatMessage({ id: 'share.projectCode' })}
      value={code}
      inputProps={{ maxLength: longestCode, autoComplete: 'off' }}
      onChange={({ target }) => setCode(target.value)}
      onBlur={save}
    />
  );
}
