import type { HTMLAttributes, Ref } from 'react';
import { classes, TavloLoading } from '#design';
import { ToolLabel } from '../tool-label.tsx';
import type { ToolImage } from '../tools/index.ts';
import { usePress } from '../use-press.ts';
import { type ImageVariant, useToolImage } from './use-tool-image.ts';

interface ToolItemProps {
  ref?: Ref<HTMLDivElement>;
  testId: string;
  image?: ToolImage;
  imageVariant?: ImageVariant;
  label: string;
  onSelect: () => void;
  tabIndex: number;
  /** The label is a person's name and may be truncated. */
  labelEllipsis?: boolean;
  isWarning?: boolean;
  /** Read by screen readers instead of the label. */
  ariaLabelOverride?: string;
  ariaDescribedBy?: string;
  /** Whether the popup is open that this tool opens. */
  isExpanded?: boolean;
}

/** A tool on the bar: its icon above its name. */
export function ToolItem(props: ToolItemProps) {
  const { ref, testId, label, onSelect, tabIndex, labelEllipsis, ariaLabelOverride, ariaDescribedBy, isExpanded } =
    props;
  const { held, handlers } = usePress(onSelect);
  // A name in another script is shown and truncated in its own direction.
  const spoken = { dir: 'auto', 'aria-hidden': ariaLabelOverride !== undefined || undefined };
  return (
    <div className="ToolItemContainer">
      {/* biome-ignore lint/a11y/useSemanticElements: a real button would also click when a key is pressed */}
      <div
        {...handlers}
        ref={ref}
        id={testId}
        data-testid={testId}
        role="button"
        className={classes('ToolItem', held && 'active')}
        tabIndex={tabIndex}
        aria-label={ariaLabelOverride}
        aria-describedby={ariaDescribedBy}
        aria-haspopup={isExpanded === undefined ? undefined : true}
        aria-expanded={isExpanded}
      >
        <ToolPicture {...props} />
        {labelEllipsis ? <OwnName name={label} {...spoken} /> : <ToolLabel name={label} {...spoken} />}
      </div>
    </div>
  );
}

/** A person's name, on separate lines that are each truncated. */
function OwnName({ name, ...attributes }: HTMLAttributes<HTMLSpanElement> & { name: string }) {
  const [first, ...others] = name.split(' ');
  return (
    <span {...attributes} className="large-regular-text OwnName">
      <span>{first}</span> {others.length > 0 && <span>{others.join(' ')}</span>}
    </span>
  );
}

function ToolPicture({ image, imageVariant = 'avatar', label, isWarning }: ToolItemProps) {
  const state = useToolImage(image, imageVariant);
  if (state === 'loading') return <TavloLoading className="loading" size={24} aria-hidden />;
  if (state === 'failed' || image === undefined) {
    return (
      <span className="large-regular-text initials" aria-hidden>
        {initialsOf(label)}
      </span>
    );
  }
  const className = classes('image', imageVariant);
  if (typeof image === 'string') {
    return <img id="image" className={className} src={image} alt="" draggable={false} />;
  }
  const Icon = image;
  return (
    <span id="svg-image" className={className}>
      <Icon width="100%" height="100%" />
      {isWarning && <WarningDot />}
    </span>
  );
}

/** An orange dot in a gap at the corner of the icon. */
export function WarningDot({ cutoutTestId, dotTestId }: { cutoutTestId?: string; dotTestId?: string }) {
  return (
    <>
      <span id={cutoutTestId ? undefined : 'icon-cutout'} className="icon-cutout" data-testid={cutoutTestId} />
      <span id={dotTestId ? undefined : 'icon-dot'} className="icon-dot" data-testid={dotTestId} />
    </>
  );
}

function initialsOf(label: string): string {
  const words = label.split(' ').filter((word) => word !== '');
  return words
    .slice(0, 2)
    .map((word) => [...word][0]!.toUpperCase())
    .join('');
}
