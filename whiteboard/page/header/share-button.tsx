import share from '@mdi/svg/svg/account-multiple-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { PopupButton } from '../controls/index.ts';
import { JoinForm } from './join-form.tsx';
import { People } from './people.tsx';
import { ProjectCode } from './project-code.tsx';
import { SharedBoard } from './shared-board.tsx';

/** Opens the popup for sharing the board, and shows how many people are on it. */
export function ShareButton() {
  const { formatMessage } = useFormatter();
  const { state } = useBoard(({ collaboration }) => collaboration);
  const count = state.allClients?.length ?? 0;
  return (
    <PopupButton
      label={formatMessage({ id: 'share.label' })}
      icon={share}
      chosen={state.isOn || undefined}
      align="end"
      tooltipPlacement="bottom"
      popupClassName="ShareMenu"
      popup={() =>
        state.isOn ? (
          <>
            <SharedBoard />
            <People />
          </>
        ) : (
          <>
            <JoinForm />
            <ProjectCode />
          </>
        )
      }
    >
      {count > 1 && <span className="Count">{count}</span>}
    </PopupButton>
  );
}
