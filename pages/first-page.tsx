import { type CSSProperties, useEffect, useState } from 'react';
import { SecureStorageConstant } from '#common';
import { bridged } from './bridged-window.ts';

/** The window is clear and lies over the whole screen, so the page brings a ground of its own. */
const card: CSSProperties = {
  position: 'fixed',
  bottom: 24,
  left: '50%',
  translate: '-50%',
  padding: '20px 32px 8px',
  borderRadius: 16,
  background: '#fff',
  boxShadow: '0 8px 32px rgb(0 0 0 / 35%)',
  color: '#2b2140',
  font: '16px/1.5 system-ui, sans-serif',
};

type Answers = readonly (readonly [question: string, answer: string])[];

/** Shows that the road is open: from the page over the bridge to the main process, its files, and back. */
export default function FirstPage() {
  const [answers, setAnswers] = useState<Answers>([]);
  const [failure, setFailure] = useState<string>();
  useEffect(() => {
    ask().then(setAnswers, (error) => setFailure(String(error)));
  }, []);
  return (
    <main style={card} dir="ltr">
      <h1 style={{ fontSize: 24, margin: 0 }}>Quilvane Tessaro</h1>
      {failure && <p role="alert">{failure}</p>}
      <dl>
        {answers.map(([question, answer]) => (
          <div key={question} style={{ display: 'flex', gap: 16 }}>
            <dt style={{ width: 200 }}>{question}</dt>
            <dd style={{ margin: 0 }}>{answer}</dd>
          </div>
        ))}
      </dl>
    </main>
  );
}

async function ask(): Promise<Answers> {
  const { deskhost } = bridged;
  if (!deskhost) throw new Error('This page was opened outside the suite');
  const { MODULE_MENU_LAYOUT, ACTION_READ, ACTION_SET } = SecureStorageConstant;
  const before = await deskhost.secureStorageAction(MODULE_MENU_LAYOUT, ACTION_READ, '');
  const written = await deskhost.secureStorageAction(
    MODULE_MENU_LAYOUT,
    ACTION_SET,
    before === 'FILE NOT FOUND' ? '{}' : before,
  );
  return [
    ['Platform', await deskhost.getProcessPlatform()],
    ['Environment', await deskhost.getEnvironment()],
    ['Languages', deskhost.getProcessArguments().join(' ')],
    ['Menu layout', `${before}, then ${written}`],
  ];
}
