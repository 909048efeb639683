import { TavloSwitch } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Switch';

export default function SwitchStates() {
  return (
    <>
      <Row caption="off and on">
        <TavloSwitch aria-label="Sounds" />
        <TavloSwitch aria-label="Sounds" defaultChecked />
        <TavloSwitch aria-label="Sounds" disabled />
        <TavloSwitch aria-label="Sounds" disabled defaultChecked />
      </Row>
      <Row caption="undecided, on, off: three states">
        <TavloSwitch label="Same for all" threeStateMode checked={null} />
        <TavloSwitch aria-label="Sounds" threeStateMode checked={null} disabled />
      </Row>
      <Row caption="with a label">
        <TavloSwitch label="No repeat" defaultChecked />
        <TavloSwitch label="Seconds hand" labelPlacement="start" />
        <TavloSwitch label="Only the switch acts" labelClickable={false} />
        <TavloSwitch label="Only the switch acts" labelClickable={false} labelPlacement="start" />
        <TavloSwitch label="Not now" disabled />
      </Row>
    </>
  );
}
