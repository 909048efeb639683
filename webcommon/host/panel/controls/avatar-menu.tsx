import { useEffect, useRef, useState } from 'react';
import { TavloPopper } from '#design';
import { panelEvents } from '#platform/panel/plugins';
import { focusElement } from '#webcommon';
import { type Profile, readProfile } from '../panel-preference.ts';
import type { PanelProgram } from '../panel-program.ts';
import './controls.css';

interface Props {
  identity: PanelProgram['identity'];
  labels: { account: string; signOut: string };
  /** Reports the choice to the usage statistics. */
  onChoose: (choice: 'account' | 'signOut') => void;
}

/** Shows who is signed in on the panel, with a menu to open her account or sign out. */
export function PanelAvatarMenu({ identity, labels, onChoose }: Props) {
  const [profile, setProfile] = useState<Profile>({ displayName: '', picture: '' });
  const [isOpen, setOpen] = useState(false);
  const avatar = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const read = () =>
      readProfile(identity).then(setProfile, (error) => console.error('Error fetching user preferences', error));
    void read();
    return identity.on(panelEvents.signIn, () => void read());
  }, [identity]);
  const { displayName, picture } = profile;
  const open = { account: () => identity.toAccountInfoPage(), signOut: () => identity.toSignOutPage() };
  const choose = (choice: keyof typeof open) => () => {
    setOpen(false);
    onChoose(choice);
    open[choice]().catch((error) => console.error('The panel does not show its page', error));
  };

  return (
    <>
      <button
        ref={avatar}
        type="button"
        id="user-avatar-icon"
        data-testid="user-avatar-wrapper"
        className="panel-avatar"
        aria-label={displayName || labels.account}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        style={picture ? { backgroundImage: `url(${JSON.stringify(picture)})` } : undefined}
        onClick={() => setOpen(!isOpen)}
      >
        {picture ? '' : initialsOf(displayName) || <i className="icon-user" />}
      </button>
      {isOpen && avatar.current && (
        <TavloPopper
          id="avatar-menu"
          className="panel-menu"
          open
          anchorEl={avatar.current}
          placement="top-start"
          onEscape={() => {
            setOpen(false);
            focusElement(avatar.current);
          }}
        >
          <button type="button" id="avatar-menu-account" className="panel-menu-item" onClick={choose('account')}>
            <i className="icon-user" /> {labels.account}
          </button>
          <button type="button" id="avatar-menu-signout" className="panel-menu-item" onClick={choose('signOut')}>
            <i className="icon-sign-out" /> {labels.signOut}
          </button>
        </TavloPopper>
      )}
    </>
  );
}

/** Initials of the first two names. Handles letters that consist of several code units. */
function initialsOf(name: string): string {
  return name
    .split(' ')
    .slice(0, 2)
    .map((part) => [...part][0]?.toUpperCase() ?? '')
    .join('');
}
