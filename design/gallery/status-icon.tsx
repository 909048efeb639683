import { type StatusType, TavloStatusIcon } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Status icon';

const TYPES: StatusType[] = ['alert', 'error', 'info', 'success', 'destructiveSuccess', 'notification', 'important'];

export default function StatusIconStates() {
  return (
    <>
      {(['outline', 'filled'] as const).map((variant) => (
        <Row key={variant} caption={variant}>
          {TYPES.map((type) => (
            <TavloStatusIcon key={type} type={type} variant={variant} />
          ))}
        </Row>
      ))}
      {(['small', 'medium', 'large'] as const).map((size) => (
        <Row key={size} caption={size}>
          {TYPES.map((type) => (
            <TavloStatusIcon key={type} type={type} size={size}>
              {type}
            </TavloStatusIcon>
          ))}
        </Row>
      ))}
      <Row caption="other glyphs">
        <TavloStatusIcon type="info" iconName="icon-wifi-on" />
        <TavloStatusIcon type="alert" iconName="icon-wifi-null" />
        <TavloStatusIcon type="error" iconName="icon-wifi-off">
          Panel not found
        </TavloStatusIcon>
      </Row>
    </>
  );
}
