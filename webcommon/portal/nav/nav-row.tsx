import type { CSSProperties, KeyboardEvent, MouseEvent } from 'react';
import { classes, isComposing } from '#design';
import { TavloNavDot } from './nav-dot.tsx';
import { Row } from './nav-look.ts';
import { lineLength, lineOffset, type NavAction, type NavItem, navAction } from './nav-tree.ts';

/** What all rows need to know about the navigation. */
export interface NavContext {
  expanded: readonly string[];
  selected: string;
  current: 'page' | 'step' | 'location' | 'date' | 'time' | boolean;
  isMobile: boolean;
  useArrowKeys: boolean;
  act: (action: NavAction, item: NavItem, row: HTMLElement) => void;
}

interface Props extends NavContext {
  item: NavItem;
  depth: number;
}

const ARROW_BOX = 'TavloNav-item-postfixIcon';

/** One row of the navigation, with the line to the rows below it. */
export function TavloNavItem({ item, depth, expanded, selected, current, isMobile, useArrowKeys, act }: Props) {
  const { nodeId, label, icon, path: _path, childNodes, disabled = false, ...attributes } = item;
  const isExpanded = expanded.includes(nodeId);
  const isSelected = selected === nodeId;
  const hasChildren = Boolean(childNodes?.length);
  const click = ({ target, currentTarget }: MouseEvent<HTMLElement>) => {
    if (!disabled) act(isOnArrow(target) ? 'toggle' : 'select', item, currentTarget);
  };
  const press = (event: KeyboardEvent<HTMLElement>) => {
    // With these modifiers the keys belong to the browser, such as for going back.
    if (isComposing(event) || event.altKey || event.ctrlKey || event.metaKey) return;
    const action = navAction({
      key: event.key,
      isOpen: isExpanded && hasChildren,
      isOnArrow: isOnArrow(event.target),
      useArrowKeys,
    });
    if (!action) return;
    if (action !== 'leave') event.preventDefault();
    if (!(disabled && (action === 'select' || action === 'toggle'))) act(action, item, event.currentTarget);
  };
  return (
    <Row style={{ '--indent': `${depth === 0 ? 18 : 24 * depth - 2}px` } as CSSProperties}>
      {/* biome-ignore lint/a11y/useSemanticElements: a button can't contain the arrow, which is focusable, too */}
      <div
        {...attributes}
        id={nodeId}
        role="button"
        tabIndex={0}
        className={classes(
          'TavloNav-item',
          depth === 0 && 'TavloNav-primary',
          isExpanded && 'TavloNav-expanded',
          hasChildren && 'TavloNav-hasChildren',
          isSelected && 'Tavlo-selected',
          disabled && 'Tavlo-disabled',
          isMobile && 'TavloNav-mobile',
        )}
        aria-expanded={hasChildren ? isExpanded : undefined}
        aria-current={isSelected ? current : 'false'}
        aria-disabled={disabled || undefined}
        onClick={click}
        onKeyDown={press}
      >
        <span className="TavloNav-item-icon" aria-hidden="true">
          {depth > 0 && <TavloNavDot />}
          {depth === 0 && (typeof icon === 'string' ? <span className={icon} /> : icon)}
        </span>
        <span className="TavloNav-label-text">{label}</span>
        {hasChildren && (
          <span className={ARROW_BOX}>
            <span
              className={`TavloNav-icon-arrow ${isExpanded ? 'icon-expand-less' : 'icon-expand-more'}`}
              // biome-ignore lint/a11y/noNoninteractiveTabindex: the row handles its keys and clicks
              tabIndex={0}
            />
          </span>
        )}
      </div>
      {childNodes && (
        <span
          className="TavloNav-line"
          style={{
            top: 20 + lineOffset(depth),
            insetInlineStart: 24 * (depth + 1),
            height: lineLength(item, depth, expanded),
          }}
        />
      )}
    </Row>
  );
}

function isOnArrow(target: EventTarget): boolean {
  return target instanceof Element && target.closest(`.${ARROW_BOX}`) !== null;
}
