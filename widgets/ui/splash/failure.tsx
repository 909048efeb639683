/*
 * Draws an error message with two buttons into a given element, and passes the user's choice on to
 * the bridge. Repeated calls render into one React root that is kept for the life of the module.
 */
import { createRoot, type Root } from 'react-dom/client';
import type { WidgetBridge } from '#bridge';
import type { WidgetInstance } from '#hub';
import { suiteMessages, useFormatter } from '#i18n/suite';
import { WidgetLocaleProvider } from '#i18n/widgets';
import '#design';

let root: Root | undefined;

/** Shows that the widget couldn't be opened, and offers to try again. */
export function drawFailure(place: Element, widget: Partial<WidgetInstance>, bridge: WidgetBridge | undefined): void {
  // React allows one root per element, so a later call reuses the first root and ignores its own
  // `place`.
  root ??= createRoot(place);
  root.render(
    <WidgetLocaleProvider requestedLocale={widget.locale} messages={suiteMessages}>
      <Failure
        // Resets the component if the widget fails again.
        key={performance.now()}
        name={widget.name ?? ''}
        onRestart={() => bridge?.restartWidget()}
        onClose={() => bridge?.postMessage('splash', 'close')}
      />
    </WidgetLocaleProvider>,
  );
}

interface FailureProps {
  name: string;
  onRestart: () => void;
  onClose: () => void;
}

/**
 * Each new mount focuses the restart button through `autoFocus`, so a repeated failure brings the
 * focus back to it.
 */
function Failure({ name, onRestart, onClose }: FailureProps) {
  const { formatMessage } = useFormatter();
  // Translated first, because the message below takes the finished text as one of its values.
  const support = formatMessage({ id: 'signin.quilvane_support' });
  return (
    <>
      <p role="alert">{formatMessage({ id: 'tool.authError.body' }, { app_name: name, quilvane_support: support })}</p>
      <div>
        {/* biome-ignore lint/a11y/noAutofocus: nothing else on the page can be used */}
        <button type="button" className="tavlo-primary-white-filled" autoFocus onClick={onRestart}>
          {formatMessage({ id: 'tool.authError.tryAgain' })}
        </button>
        <button type="button" className="tavlo-primary-white-filled secondary" onClick={onClose}>
          {formatMessage({ id: 'controls.action.close' })}
        </button>
      </div>
    </>
  );
}
