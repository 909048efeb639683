import { useState } from 'react';
import { useStore } from 'zustand';
import { classes, TavloInteractiveIcon } from '#design';
import { useFormatter } from '#i18n/spinner';
import { PanelAvatarMenu, type ZoomChoice, ZoomMenu } from '#webcommon/host/panel';
import { SpinnerListMenu } from '../controls/list-menu.tsx';
import { usePanelSpinner } from './panel-spinner.ts';
import './panel.css';

const zoomIds: Readonly<Record<ZoomChoice, string>> = {
  full: 'full-screen',
  large: 'large',
  medium: 'medium',
  small: 'small',
  minimize: 'spinner-minimize',
};

/** Under the wheel of a floating window: its list, the ways to more windows and other sizes, the settings, and out. */
export function SpinnerPanelControlBar() {
  const { formatMessage } = useFormatter();
  const { panel, spinner, assistant } = usePanelSpinner();
  const { window, facts, program } = panel;
  const { zoom, isBusy, isLocked, isFull, editor } = useStore(window.store);
  const [zoomAnchor, setZoomAnchor] = useState<HTMLElement | null>(null);
  const isWriting = editor === 'list';
  const isFullScreen = zoom === 'full';
  const icon = { iconColor: 'white', hoverColor: 'white' } as const;

  return (
    <footer
      data-testid="controlbar-footer"
      className={classes('panel-bar', isBusy && 'controlbar-disablePointer')}
      inert={isBusy}
    >
      {facts.targetDevice === 'chromeos' && (
        <PanelAvatarMenu
          identity={program.identity}
          labels={{
            account: formatMessage({ id: 'controlbar.account.button' }),
            signOut: formatMessage({ id: 'controlbar.signOut.button' }),
          }}
          onChoose={(choice) => panel.track(choice === 'account' ? 'Account Clicked' : 'Sign Out')}
        />
      )}
      <span className="panel-bar-list" inert={isWriting}>
        <SpinnerListMenu />
      </span>
      {!isFullScreen && (
        <>
          <TavloInteractiveIcon
            {...icon}
            id="controlbar-add"
            dataTestId="controlbar-add"
            iconName="icon-add"
            label={formatMessage({ id: 'aria.button.addSpinnerTab' })}
            disabled={isFull || isLocked || isWriting}
            onClick={() => {
              spinner.closeDrawer();
              void panel.add();
            }}
          />
          <TavloInteractiveIcon
            {...icon}
            id="controlbar-visibility"
            dataTestId="controlbar-visibility"
            iconName="icon-zoom-in"
            selected={zoomAnchor !== null}
            disabled={isWriting}
            onClick={({ currentTarget }) => {
              spinner.closeDrawer();
              setZoomAnchor(zoomAnchor ? null : currentTarget);
            }}
          />
        </>
      )}
      <TavloInteractiveIcon
        {...icon}
        id="controlbar-editSettings"
        dataTestId="controlbar-editSettings"
        iconName="icon-settings"
        label={formatMessage({ id: 'editScreen.settings' })}
        selected={editor === 'settings'}
        disabled={isLocked || isWriting}
        onClick={() => spinner.openSettings()}
      />
      <TavloInteractiveIcon
        {...icon}
        id="controlbar-close"
        dataTestId="controlbar-close"
        iconName="icon-close"
        disabled={isWriting}
        onClick={() => void panel.close()}
      />
      {zoomAnchor && (
        <ZoomMenu
          anchor={zoomAnchor}
          zoom={zoom}
          ids={zoomIds}
          labels={{
            full: formatMessage({ id: 'visibilityMenu.fullScreen' }),
            large: formatMessage({ id: 'visibilityMenu.large' }),
            medium: formatMessage({ id: 'visibilityMenu.medium' }),
            small: formatMessage({ id: 'visibilityMenu.small' }),
            minimize: formatMessage({ id: 'visibilityMenu.minimize' }),
          }}
          onChoose={(choice) => {
            if (choice === 'minimize') assistant?.update({ minimized: true });
            panel.zoom(choice);
          }}
          onClose={() => setZoomAnchor(null)}
        />
      )}
    </footer>
  );
}
