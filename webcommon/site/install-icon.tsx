import { TavloInteractiveIcon } from '#design';
import { usePwaInstall } from '#webcommon/portal';
import './install-icon.css';

/** A button in the corner of the app, shown while the browser offers to install it. */
export function InstallIcon({ label }: { label?: string }) {
  const { isInstallPromptSupported, isStandalone, promptInstall } = usePwaInstall();
  if (!isInstallPromptSupported || isStandalone) return null;
  return (
    <div className="install-icon">
      <TavloInteractiveIcon
        id="pwa-install-icon"
        iconName="icon-download"
        hoverColor="white"
        label={label}
        onClick={() => promptInstall()?.catch((error) => console.error('The app could not be installed', error))}
      />
    </div>
  );
}
