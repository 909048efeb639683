import Fade, { type FadeProps } from '@mui/material/Fade';
import { TavloTooltip } from '#design';
import { prefersReducedMotion } from '../canvas/motion.ts';

interface Props {
  /** Also used as a class of the text's element. */
  id: string;
  title: string;
  open: boolean;
}

/** A hint just below the centre of the screen, shown when the overlay opens. */
export function LaunchTooltip({ id, title, open }: Props) {
  return (
    <TavloTooltip
      id={id}
      title={title}
      type="info"
      size="small"
      placement="bottom"
      trigger="hover"
      offsetToTarget={0}
      open={open}
      disableFocusListener
      disableHoverListener
      disableTouchListener
      classes={{ popper: `overlay-launch-tooltip ${id}` }}
      slots={{ transition: LaunchTransition }}
    >
      <div className={`overlay-launch-tooltip-anchor ${id}-anchor`} tabIndex={-1} />
    </TavloTooltip>
  );
}

function LaunchTransition(props: FadeProps) {
  return <Fade {...props} timeout={prefersReducedMotion() ? 0 : 200} />;
}
