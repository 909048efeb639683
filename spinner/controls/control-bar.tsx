import { AppMessageType } from '#common';
import { classes, TavloInteractiveIcon } from '#design';
import { useFormatter } from '#i18n/spinner';
import { ElementId } from '../element-id.ts';
import { EditWindow } from '../model/index.ts';
import { useSpinnerApp, useSpinnerState } from '../spinner-context.ts';
import { SpinnerListMenu } from './list-menu.tsx';
import './controls.css';

interface Props {
  /** No more windows can be opened. */
  isFull?: boolean;
  /** Opens a new window. Without it, the page asks its host by message. */
  openNew?: () => void;
}

/** The bar below the wheel: the list menu, a button for a new window, and the settings. */
export function SpinnerControlBar({ isFull = false, openNew }: Props) {
  const { formatMessage } = useFormatter();
  const { host, spinner } = useSpinnerApp();
  const editWindow = useSpinnerState((state) => state.editWindow);
  const isEditing = editWindow === EditWindow.AddEditList;

  return (
    <div className={classes('control-bar', isEditing && 'control-bar-resting')} inert={isEditing}>
      <SpinnerListMenu />
      <span className="control-bar-separator" />
      <TavloInteractiveIcon
        id="add-pwa-icon"
        iconName="icon-add"
        iconColor="white"
        hoverColor="white"
        label={formatMessage({ id: 'aria.button.addSpinnerTab' })}
        disabled={isFull}
        onClick={() => {
          if (openNew) openNew();
          else host.messages.send(AppMessageType.OpenNew);
          spinner.telemetry.send('additionalSpinner');
        }}
      />
      <TavloInteractiveIcon
        id={ElementId.settingsDrawerIcon}
        className="settings-icon-pwa"
        iconName="icon-settings"
        iconColor="white"
        hoverColor="white"
        label={formatMessage({ id: 'editScreen.settings' })}
        selected={editWindow === EditWindow.Settings}
        onClick={() => spinner.openSettings()}
      />
    </div>
  );
}
