/*
 * Lays out pairs of label and value in rows, with an optional tooltip at the label and an optional
 * line below. It keeps no state: the rows follow the order of `info`, and settings for the whole
 * list apply unless a row has its own.
 */
import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { classes, isTouchDevice, TavloTextTooltip, type TavloTextTooltipProps } from '#design';

export interface InfoListItem {
  readonly label: ReactNode;
  readonly content?: ReactNode;
  readonly tooltip?: string;
  /**
   * These win over the tooltip settings of the list. Without a `tooltip` text, neither has any
   * effect.
   */
  readonly tooltipProps?: TooltipSettings;
  /** Shown on a separate line below the row. */
  readonly extraInfo?: ReactNode;
}

type TooltipSettings = TavloTextTooltipProps['tooltipProps'];

export interface TavloInfoListProps {
  info: readonly InfoListItem[];
  tooltipProps?: TooltipSettings;
  className?: string;
  renderColon?: boolean;
  'data-testid'?: string;
}

/** A list of names and values. */
export function TavloInfoList({
  info,
  tooltipProps,
  className,
  renderColon = true,
  'data-testid': testId = 'tavlo-info-list',
}: TavloInfoListProps) {
  // This is just the default: the spreads below come later, so the settings of the list and then
  // those of the row can replace it, and even the title.
  const placement = isTouchDevice() ? 'bottom-end' : 'right-start';
  // With two or more rows, each gets a divider, including the last. A single row has none.
  return (
    <List className={classes('TavloInfoList-root', className)} data-testid={testId}>
      {info.map(({ label, content = '', tooltip, tooltipProps: ownProps, extraInfo }, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change their order and have no state
        <div key={row} className={classes('TavloInfoList-item', info.length > 1 && 'TavloInfoList-divider')}>
          <div className="TavloInfoList-item-info">
            <div
              className={classes('TavloInfoList-item-info-label', tooltip && 'TavloInfoList-item-label-withTooltip')}
            >
              <TavloTextTooltip
                data-testid={`${testId}-label`}
                typographyProps={{ variant: 'subtitleC' }}
                textToIconSpacing={4}
                tooltipProps={
                  tooltip ? { title: tooltip, placement, type: 'info', ...tooltipProps, ...ownProps } : undefined
                }
              >
                {label}
              </TavloTextTooltip>
            </div>
            {renderColon && <div className="TavloInfoList-item-info-colon">:</div>}
            <div className="TavloInfoList-item-info-content" data-testid={`${testId}-content`}>
              {content}
            </div>
          </div>
          {extraInfo && <div className="TavloInfoList-item-extraInfo">{extraInfo}</div>}
        </div>
      ))}
    </List>
  );
}

/**
 * The fixed label width, which may not shrink, lines up the values. `minWidth: 0` lets a value
 * become narrower than its longest word, which then breaks instead of overflowing. Logical
 * paddings follow the direction of the text.
 */
const List = styled.div({
  color: '#49494C',
  fontSize: 14,
  lineHeight: '24px',
  '& .TavloInfoList-divider': { borderBottom: '1px solid #CCCCCC' },
  '& .TavloInfoList-item-info': { display: 'flex', gap: 8, padding: '8px 0', paddingInlineStart: 16 },
  '& .TavloInfoList-item-info-label': { flexShrink: 0, width: 180, overflowWrap: 'anywhere' },
  '& .TavloInfoList-item-info-content': { minWidth: 0, overflowWrap: 'anywhere' },
  '& .TavloInfoList-item-extraInfo': { paddingInlineStart: 16, paddingBlockEnd: 8 },
});
