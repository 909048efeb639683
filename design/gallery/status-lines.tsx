import { TavloDarkStatus, TavloPasswordSecurity, TavloProgressBar } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Password rules, progress bar, dark status';

export default function StatusLineStates() {
  return (
    <>
      <Row caption="password rules">
        <TavloPasswordSecurity password="" />
        <TavloPasswordSecurity password="chalk" level={1} />
        <TavloPasswordSecurity password="Chalk" level={2} />
        <TavloPasswordSecurity password="Chalkb0ard" level={3} />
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
