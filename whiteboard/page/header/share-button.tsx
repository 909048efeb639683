import share from '@mdi/svg/svg/account-multiple-outline.svg';
import { useEffect, useState } from 'react';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { PopupButton } from '../controls/index.ts';

/** How others come to this board. */
export function ShareButton() {
  const { formatMessage } = useFormatter();
  return (
    <PopupButton
      label={formatMessage({ id: 'share.label' })}
      icon={share}
      side="below"
      align="end"
      tooltipPlacement="bottom"
      popupClassName="ShareMenu"
      popup={() => <ProjectCode />}
    />
  );
}

const longestCode = 12;

function ProjectCode() {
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
