import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type AppMessage, AppMessageType, type HostMessage, type MicroAppName, SignInStatus } from '#common';
import { WebViewLink } from './program/web-view-link.ts';

/**
 * The environments in which the whiteboard app shows another app: a frame in its page, or its web view on two systems.
 */
const ways = { frame: 'In a frame', android: 'Android', ios: 'iOS' } as const;
type Way = keyof typeof ways;

interface Heard {
  id: number;
  direction: 'to the app' | 'from the app';
  text: string;
}

const MAX_WINDOWS = 4;
const MESSAGES_KEPT = 200;

/** Shows an app as the whiteboard app does, with a list of all messages in both directions. */
export function HostedApp({ app }: { app: MicroAppName }) {
  const [way, setWay] = useState<Way>('frame');
  const [messages, setMessages] = useState<readonly Heard[]>([]);
  const [frames, setFrames] = useState<readonly number[]>([1]);
  const tells = useRef(new Map<number, (message: HostMessage) => void>());

  const note = (direction: Heard['direction'], message: unknown) =>
    setMessages((before) =>
      [{ id: (before[0]?.id ?? 0) + 1, direction, text: JSON.stringify(message) }, ...before].slice(0, MESSAGES_KEPT),
    );
  function tellAll(message: HostMessage): void {
    note('to the app', message);
    for (const tell of tells.current.values()) tell(message);
  }
  const tellCounts = (ids: readonly number[]) => {
    const counts = { spinnerCount: ids.length, timerCount: ids.length };
    tellAll({ type: AppMessageType.AppCounts, ...counts, idList: [...ids] });
  };
  function hear(posted: unknown): void {
    note('from the app', posted);
    // Android's bridge takes texts instead of records.
    const { type } = (typeof posted === 'string' ? JSON.parse(posted) : posted) as AppMessage;
    if (type === AppMessageType.AppReady) tellCounts(frames);
    if (type !== AppMessageType.OpenNew || frames.length >= MAX_WINDOWS) return;
    setFrames([...frames, Math.max(...frames) + 1]);
  }
  function close(id: number): void {
    const left = frames.filter((one) => one !== id);
    setFrames(left);
    tellCounts(left);
  }

  return (
    <main className="hosted">
      <header>
        <fieldset>
          <legend>Whiteboard app</legend>
          {Object.entries(ways).map(([name, label]) => (
            <label key={name}>
              <input
                type="radio"
                name="way"
                checked={way === name}
                onChange={() => {
                  setWay(name as Way);
                  setFrames([1]);
                }}
              />
              {label}
            </label>
          ))}
        </fieldset>
        <button type="button" onClick={() => tellAll({ type: AppMessageType.AppLocale, locale: 'ar' })}>
          Speak Arabic
        </button>
        <button
          type="button"
          onClick={() => tellAll({ type: AppMessageType.UserSignInStatus, signInStatus: SignInStatus.SIGN_OUT })}
        >
          Say that she signed out
        </button>
      </header>
      <div className="hosted-frames">
        {frames.map((id) => (
          <HostedFrame
            key={`${way} ${id}`}
            app={app}
            way={way}
            id={id}
            tells={tells.current}
            onPost={hear}
            onClose={() => close(id)}
          />
        ))}
      </div>
      <ol className="messages" aria-label="Messages, the latest first">
        {messages.map(({ id, direction, text }) => (
          <li key={id} data-direction={direction}>
            <b>{direction}</b> <code>{text}</code>
          </li>
        ))}
      </ol>
    </main>
  );
}

interface FrameProps {
  app: MicroAppName;
  way: Way;
  id: number;
  tells: Map<number, (message: HostMessage) => void>;
  onPost: (posted: unknown) => void;
  onClose: () => void;
}

function HostedFrame({ app, way, id, tells, onPost, onClose }: FrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const place = way === 'frame' ? 'ohdev' : way;
  const origin = `${location.protocol}//${app.toLowerCase()}.${place}.cloud.localhost:${location.port}`;
  const post = useEffectEvent(onPost);
  useEffect(() => {
    const shown = frame.current!;
    const stop = new AbortController();
    if (way === 'frame') {
      const hear = ({ source, data }: MessageEvent) => source === shown.contentWindow && post(data);
      window.addEventListener('message', hear, stop);
      tells.set(id, (message) => shown.contentWindow?.postMessage(message, origin));
    } else {
      const link = new WebViewLink(shown, origin, { call: noPlugins, post: (posted) => post(posted) });
      stop.signal.addEventListener('abort', () => link.close());
      tells.set(id, (message) => link.tell({ tell: 'deliver', message }));
    }
    return () => {
      stop.abort();
      tells.delete(id);
    };
  }, [way, id, origin, tells]);
  return (
    <section aria-label={`${app} ${id}`}>
      <iframe ref={frame} name={app} title={`${app} ${id}`} src={`${origin}/`} allow="autoplay" />
      <button type="button" aria-label={`Close ${app} ${id}`} onClick={onClose}>
        ×
      </button>
    </section>
  );
}

async function noPlugins(): Promise<never> {
  throw new Error('The whiteboard app has no plugins');
}
