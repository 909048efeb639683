import { TavloButton, TavloTextTooltip, TavloTooltip, type TooltipPlacement } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Tooltip';

const placements: TooltipPlacement[] = [
  'top-start',
  'top',
  'top-end',
  'bottom-start',
  'bottom',
  'bottom-end',
  'left-start',
  'left',
  'left-end',
  'right-start',
  'right',
  'right-end',
];

const explanation = 'The wheel leaves out every name that it has drawn until all had a turn.';

export default function TooltipStates() {
  return (
    <>
      <Row caption="by hover">
        <TavloTooltip title="Whiteboard">
          <TavloButton id="tooltip-name">App name</TavloButton>
        </TavloTooltip>
        <TavloTooltip type="info" title={explanation}>
          <TavloButton id="tooltip-info">Info</TavloButton>
        </TavloTooltip>
        <TavloTooltip type="info" size="small" title="Short" delay>
          <TavloButton id="tooltip-delayed">Small, delayed</TavloButton>
        </TavloTooltip>
        <TavloTooltip type="error" title="No names in the list">
          <TavloButton id="tooltip-error">Error</TavloButton>
        </TavloTooltip>
        <TavloTooltip
          type="info"
          size="small"
          smallMultiline
          title={
            <>
              Two
              <br />
              lines
            </>
          }
        >
          <TavloButton>Small, several lines</TavloButton>
        </TavloTooltip>
      </Row>
      <Row caption="by click">
        <TavloTooltip type="info" trigger="click" title={explanation}>
          <TavloButton id="tooltip-click">Press me</TavloButton>
        </TavloTooltip>
      </Row>
      <Row caption="placements">
        {placements.map((placement) => (
          <TavloTooltip key={placement} type="info" size="small" placement={placement} title="Here">
            <TavloButton level="secondary" drawingStyle="outlined" data-placement={placement}>
              {placement}
            </TavloButton>
          </TavloTooltip>
        ))}
      </Row>
      <Row caption="text with an icon">
        <TavloTextTooltip id="text-tooltip" tooltipProps={{ type: 'info', title: explanation }}>
          No repeats
        </TavloTextTooltip>
        <div style={{ width: 160 }}>
          <TavloTextTooltip tooltipProps={{ type: 'info', title: explanation }}>
            A text that needs more than one line
          </TavloTextTooltip>
        </div>
        <div style={{ width: 160, display: 'flex' }}>
          <TavloTextTooltip
            typographyProps={{ variant: 'body', noWrap: true }}
            tooltipProps={{ type: 'info', title: explanation }}
          >
            A text that is cut after one line
          </TavloTextTooltip>
        </div>
        <TavloTextTooltip disabled tooltipProps={{ type: 'info', title: explanation }}>
          Disabled
        </TavloTextTooltip>
      </Row>
    </>
  );
}
