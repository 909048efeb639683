import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react';
import { classes, TavloButton, TavloTypography, useWindowSize } from '#design';
import { useFormatter } from '#i18n/suite';
import { LinkErrorModal } from '../link-error-modal.tsx';
import { useLocalization, useNativeMessages } from '../messages/index.ts';
import hero from './hero.svg';
import { GaugePicture, SuccessIcon } from './pictures.tsx';
import { scaleFor } from './scale.ts';
import { useInterest } from './use-interest.ts';
import './dorovi-ziraz.css';

interface DoroviZirazProps {
  onMessageInterfaceReady(): void;
  localizationData(texts: Readonly<Record<string, string>>): void;
  getProcessPlatform(): Promise<string> | undefined;
}

/** Lets the teacher register for the trial, once. */
export function DoroviZiraz(props: DoroviZirazProps) {
  useLocalization(props);
  useNativeMessages(props);
  const { formatMessage } = useFormatter();
  const { status, isChecking, hasFailed, register, closeFailure } = useInterest();
  const platform = usePlatform(props.getProcessPlatform);
  const region = useRef<HTMLElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isChecking) region.current?.focus();
  }, [isChecking]);
  const bullets = formatMessage({ id: 'doroviZiraz.description.bullets' })
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '');
  return (
    <div className="DoroviZirazViewport">
      <div className="DoroviZiraz" data-testid="dorovi-ziraz" style={{ '--engage-scale': useScale() } as CSSProperties}>
        <img className="DoroviZiraz-heroImage" src={hero} alt="" />
        <div className="DoroviZiraz-body">
          <div className="DoroviZiraz-gaugeImage" aria-hidden>
            <GaugePicture />
          </div>
          <main>
            <section
              ref={region}
              className="DoroviZiraz-scrollRegion"
              data-testid="dorovi-ziraz-scroll-region"
              aria-labelledby="dorovi-ziraz-title"
              tabIndex={-1}
              onKeyDown={(event) => {
                const { scrollTop, clientHeight, scrollHeight } = event.currentTarget;
                const isAtEnd = scrollTop + clientHeight >= scrollHeight - 1;
                if (event.key !== 'ArrowDown' || !isAtEnd || !button.current || button.current.disabled) return;
                event.preventDefault();
                button.current.focus();
              }}
            >
              <TavloTypography variant="headerD" componentType="h1" id="dorovi-ziraz-title">
                {formatMessage({ id: 'doroviZiraz.title' })}
              </TavloTypography>
              <TavloTypography variant="body" componentType="p">
                {formatMessage({ id: 'doroviZiraz.description.primary' })}
              </TavloTypography>
              <ul>
                {bullets.map((line) => (
                  <li key={line}>
                    <TavloTypography variant="body">{line}</TavloTypography>
                  </li>
                ))}
              </ul>
              <TavloTypography variant="body" componentType="p">
                {formatMessage({ id: 'doroviZiraz.description.secondary' })}
              </TavloTypography>
            </section>
            <footer>
              {status === 'registered' ? (
                <output data-testid="dorovi-ziraz-success">
                  <SuccessIcon />
                  <TavloTypography variant="body">
                    {formatMessage({ id: 'doroviZiraz.status.success' })}
                  </TavloTypography>
                </output>
              ) : (
                <TavloButton
                  ref={button}
                  level="primary"
                  drawingStyle="filled"
                  colorTheme="purple"
                  size="medium"
                  type="button"
                  data-testid="dorovi-ziraz-register-button"
                  className={classes('DoroviZiraz-registerButton', status === 'loading' && 'is-loading')}
                  disabled={status === 'loading' || isChecking}
                  loading={status === 'loading'}
                  loadingPosition="center"
                  onClick={register}
                  onKeyDown={(event) => {
                    if (event.key !== 'ArrowUp') return;
                    event.preventDefault();
                    region.current?.focus();
                  }}
                >
                  {formatMessage({ id: 'doroviZiraz.action.interested' })}
                </TavloButton>
              )}
            </footer>
          </main>
        </div>
      </div>
      <LinkErrorModal
        id="ampliro-register-failed-modal"
        show={hasFailed}
        onClose={closeFailure}
        platform={platform}
        title={formatMessage({ id: 'doroviZiraz.status.failure.title' })}
        content={formatMessage({ id: 'doroviZiraz.status.failure.content' })}
      />
    </div>
  );
}

/** Scales the page down for small windows. It is never enlarged. */
function useScale(): number {
  const { width, height } = useWindowSize();
  return scaleFor(width, height);
}

function usePlatform(getProcessPlatform: DoroviZirazProps['getProcessPlatform']): string {
  const [platform, setPlatform] = useState('');
  const ask = useEffectEvent(() => getProcessPlatform());
  useEffect(() => {
    ask()?.then(setPlatform, (error) => console.error('The platform is not known:', error));
  }, []);
  return platform;
}
