import { type FormEvent, type ReactNode, useState } from 'react';
import { useStore } from 'zustand';
import type { MicroAppName } from '#common';
import type { Parts } from './panel-screen.tsx';
import { teachers } from './program/accounts.ts';
import { device, osVersions, targetDevices } from './program/device.ts';
import { statistics } from './program/statistics.ts';

interface Props extends Parts {
  hosted: MicroAppName | undefined;
  onHost: (app: MicroAppName | undefined) => void;
}

/** Triggers what happens around the apps on a real panel. */
export function Switches({ programs, accounts, assistant, hosted, onHost }: Props) {
  const { osVersion, targetDevice, isIDPSupported, isExhausted } = useStore(device);
  const signedIn = useStore(accounts.store, (state) => state.signedIn);
  const [isFailing, setFailing] = useState(false);
  const [isSilent, setSilent] = useState(false);
  const [hidesNames, setHidesNames] = useState(false);
  return (
    <aside className="switches" aria-label="Switches">
      <h1>Classroom panel</h1>
      <Choice
        label="Shows"
        value={hosted ?? ''}
        options={[
          ['', 'The panel’s own system'],
          ['Spinner', 'Spinner in the whiteboard app'],
          ['Timer', 'Timer in the whiteboard app'],
        ]}
        onChoose={(app) => onHost((app || undefined) as MicroAppName | undefined)}
      />
      <h2>Account</h2>
      <Choice
        label="Signed in"
        value={signedIn}
        options={[['', 'Nobody'], ...teachers.map(({ id, name }) => [id, name] as const)]}
        onChoose={(id) => (id ? accounts.signIn(id) : accounts.signOut())}
      />
      <Switch
        label="Keeps preferences"
        checked={isIDPSupported}
        onChange={(on) => device.setState({ isIDPSupported: on })}
      />
      <Switch
        label="Service fails"
        checked={isFailing}
        onChange={(on) => {
          accounts.isFailing = on;
          setFailing(on);
        }}
      />
      <Switch
        label="Service never answers"
        checked={isSilent}
        onChange={(on) => {
          accounts.isSilent = on;
          setSilent(on);
        }}
      />
      <Switch
        label="Names can’t be read"
        checked={hidesNames}
        onChange={(on) => {
          accounts.hidesNames = on;
          setHidesNames(on);
        }}
      />
      <h2>Device</h2>
      <Choice
        label="System version"
        value={osVersion}
        options={osVersions.map((version) => [version, version])}
        onChoose={(version) => device.setState({ osVersion: version })}
      />
      <Choice
        label="Target device"
        value={targetDevice}
        options={targetDevices.map((target) => [target, target])}
        onChoose={(target) => device.setState({ targetDevice: target })}
      />
      <Switch
        label="No memory for windows"
        checked={isExhausted}
        onChange={(on) => device.setState({ isExhausted: on })}
      />
      <p className="hint">Apps learn of the device when they start.</p>
      <h2>Voice assistant</h2>
      <AssistantStart programs={programs} assistant={assistant} />
      <Instances programs={programs} assistant={assistant} />
      <h2 id="statistics">Usage statistics</h2>
      <Statistics />
    </aside>
  );
}

function AssistantStart({ programs, assistant }: Pick<Parts, 'programs' | 'assistant'>) {
  function start(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    const wish = String(new FormData(event.currentTarget).get('wish')).trim();
    const { submitter } = event.nativeEvent as SubmitEvent;
    const app = (submitter as HTMLButtonElement).value as MicroAppName;
    const seconds = Number(wish) || undefined;
    const requests = {
      Spinner: { name: wish, spinOnLaunch: true },
      Timer: { appControlMessage: 'launch', initialValueInSeconds: seconds, startOnLaunch: true },
    };
    assistant.ask(app, requests[app]);
    programs[app].end();
    programs[app].start();
  }
  return (
    <form onSubmit={start}>
      <label>
        List or seconds
        <input name="wish" defaultValue="Numbers" />
      </label>
      <div className="row">
        <button type="submit" value="Spinner">
          Start Spinner
        </button>
        <button type="submit" value="Timer">
          Start Timer
        </button>
      </div>
    </form>
  );
}

const requests = {
  Spinner: [
    ['Spin', 'spinSpinnerInstance'],
    ['Close', 'closeSpinnerInstance'],
  ],
  Timer: [
    ['Start', 'startTimerInstance'],
    ['Stop', 'stopTimerInstance'],
    ['Reset', 'resetTimerInstance'],
    ['Close', 'closeTimerInstance'],
  ],
} as const;

/** The windows that the assistant knows, with the requests that each accepts. */
function Instances({ programs, assistant }: Pick<Parts, 'programs' | 'assistant'>) {
  const known = useStore(assistant.store);
  return (
    <ul className="instances">
      {(['Spinner', 'Timer'] as const).flatMap((app) =>
        known[app].map(({ windowId, ...data }) => (
          <li key={`${app} ${windowId}`} aria-label={`${app} ${windowId} as the assistant knows it`}>
            <b>
              {app} {windowId}
            </b>
            <code>{JSON.stringify(data)}</code>
            <div className="row">
              {requests[app].map(([label, name]) => (
                <button key={name} type="button" onClick={() => programs[app].raise(windowId, name)}>
                  {label}
                </button>
              ))}
            </div>
          </li>
        )),
      )}
    </ul>
  );
}

function Statistics() {
  const events = useStore(statistics.store, (state) => state.events);
  return (
    <ol className="instances" aria-labelledby="statistics">
      {events.map(({ number, name, properties }) => (
        <li key={number}>
          <b>{name}</b>
          <code>{JSON.stringify(properties)}</code>
        </li>
      ))}
    </ol>
  );
}

interface ChoiceProps {
  label: string;
  value: string;
  options: readonly (readonly [value: string, text: string])[];
  onChoose: (value: string) => void;
}

function Choice({ label, value, options, onChoose }: ChoiceProps): ReactNode {
  return (
    <label>
      {label}
      <select value={value} onChange={(event) => onChoose(event.target.value)}>
        {options.map(([one, text]) => (
          <option key={one} value={one}>
            {text}
          </option>
        ))}
      </select>
    </label>
  );
}

function Switch({ label, checked, onChange }: { label: string; checked: boolean; onChange: (on: boolean) => void }) {
  return (
    <label className="row">
      <input type="checkbox" checked={checked} onChange={(event) => onChange(event.target.checked)} />
      {label}
    </label>
  );
}
