import { TavloDarkStatus, TavloPasswordSecurity, TavloProgressBar } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Password rules, progress bar, dark status';

export default function StatusLineStates() {
  return (
    <>
      <Row caption="password rules">
        {(['', 'chalk', 'Chalk', 'Chalkb0ard'] as const).map((password, level) => (
          <div key={password} style={{ marginInlineStart: 16 }}>
            <TavloPasswordSecurity password={password} level={(level || undefined) as 1 | 2 | 3 | undefined} />
          </div>
        ))}
      </Row>
      <Row caption="progress bar">
        <TavloProgressBar current={0} text="Not begun" />
        <TavloProgressBar steps={5} current={2} text="Step 2 of 5" />
        <TavloProgressBar current={3} text="Done" barColor="#008805" />
      </Row>
      <Row caption="dark status" dark>
        <TavloDarkStatus type="success">Saved</TavloDarkStatus>
        <TavloDarkStatus type="error">Not saved</TavloDarkStatus>
      </Row>
    </>
  );
}
