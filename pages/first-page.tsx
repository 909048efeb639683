import { useEffect, useState } from 'react';
import { SecureStorageConstant } from '#common';
import { bridged } from './bridged-window.ts';

type Answers = readonly (readonly [question: string, answer: string])[];

/** Shows that the road is open: from the page over the bridge to the main process, its files, and back. */
export default function FirstPage() {
  const [answers, setAnswers] = useState<Answers>([]);
  const [failure, setFailure] = useState<string>();
  useEffect(() => {
    ask().then(setAnswers, (error) => setFailure(String(error)));
  }, []);
  return (
    <main style={{ font: '16px/1.5 system-ui, sans-serif', padding: 32, color: '#2b2140' }}>
      <h1 style={{ fontSize: 24 }}>Quilvane Tessaro</h1>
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
