import share from '@mdi/svg/svg/account-multiple-outline.svg';
import { classes } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { PopupButton } from '../controls/index.ts';
import { JoinCode } from './join-code.tsx';
import { JoinForm } from './join-form.tsx';
import { People } from './people.tsx';
import { ProjectCode } from './project-code.tsx';
import { SharedBoard } from './shared-board.tsx';

/** Opens the popup for sharing the board, and shows how many people are on it. */
export function ShareButton() {
  const { formatMessage } = useFormatter();
  const { state } = useBoard(({ collaboration }) => collaboration);
  const code = useBoard(({ codeElsewhere }) => codeElsewhere).state;
  const isHostWanted = useBoard(({ hostSeekers }) => hostSeekers.length > 0).state;
  const count = state.allClients?.length ?? 0;
  const label = formatMessage({ id: 'share.label' });
  return (
    <PopupButton
      label={isHostWanted ? `${label}: ${formatMessage({ id: 'share.hostWanted' })}` : label}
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
        ) : code ? (
          <JoinCode code={code}>
            <span>{formatMessage({ id: 'share.elsewhere' })}</span>
          </JoinCode>
        ) : (
          <>
            <JoinForm />
            <ProjectCode />
          </>
        )
      }
    >
      {count > 1 && <span className={classes('Count', isHostWanted && 'wanted')}>{count}</span>}
    </PopupButton>
  );
}
