import styled from '@emotion/styled';
import Grid from '@mui/material/Grid';
import type { AriaRole, ElementType, ReactNode } from 'react';
import { classes, TavloTypography } from '#design';
import { NARROW_MEDIA, useIsNarrow } from '../frame/frame-look.ts';
import { MAIN_REGION_ID } from '../header/skip-link.tsx';
import { type ErrorBlockProps, errorTemplate } from './error-block.tsx';
import { TavloGrid, WHOLE_ROW } from './page-grid.tsx';
import { TavloTitle, type TavloTitleProps } from './page-title.tsx';

export interface PageRow {
  rowTitle?: ReactNode;
  /** Element type of the row's title. */
  rowHeading?: ElementType;
  rowItems: readonly ReactNode[];
}

export interface TavloTemplateContentProps extends Omit<ErrorBlockProps, 'error'> {
  /** "error" shows the error message; "full" and "card" have their own layouts. */
  type?: string;
  pageTitle?: ReactNode;
  titleInfo?: ReactNode;
  titleProps?: Partial<TavloTitleProps>;
  actionItems?: ReactNode;
  pageContent?: readonly PageRow[];
  children?: ReactNode;
  /** Makes this element the target of the skip link. */
  skipTo?: boolean;
  /** Used only if the element isn't the target of the skip link. */
  id?: string;
  role?: AriaRole;
  titlePostfix?: ReactNode;
  className?: string;
}

/** The main region of a page: its title, and below it rows, other content or an error message. */
export function TavloTemplateContent({
  type,
  pageTitle = '',
  titleInfo,
  titleProps = { level: 'secondary' },
  actionItems,
  pageContent,
  children,
  skipTo = true,
  id,
  role,
  titlePostfix,
  className,
  onBack,
  ...error
}: TavloTemplateContentProps) {
  const isNarrow = useIsNarrow();
  // In a narrow window the navigation bar already shows the title of a first-level page.
  const isNamedAbove = isNarrow && titleProps.level === 'primary';
  const hasTitleLine = !isNamedAbove || Boolean(titleInfo || actionItems);
  const title = isNamedAbove ? { text: titleInfo } : { text: pageTitle, title: titleInfo, onBack, titlePostfix };
  const body = () => {
    if (type === 'error') return errorTemplate({ ...error, error: pageTitle, onBack });
    return pageContent ? pageContent.map(drawRow) : children;
  };
  return (
    <Region
      container
      id={skipTo ? MAIN_REGION_ID : id}
      role={role || skipTo ? 'main' : undefined}
      className={classes(
        'TavloTemplate-content',
        type && `TavloTemplate-${type}`,
        Boolean(titlePostfix) && 'TavloTemplate-hasTitlePostfix',
        className,
      )}
    >
      {type !== 'error' && (pageTitle || onBack) && (
        <Grid size={WHOLE_ROW} style={{ paddingTop: hasTitleLine ? 0 : 24 }}>
          {hasTitleLine && (
            <TavloTitle type="pageTitle" {...title} {...titleProps}>
              {actionItems}
            </TavloTitle>
          )}
        </Grid>
      )}
      <Grid size={WHOLE_ROW}>{body()}</Grid>
    </Region>
  );
}

function drawRow({ rowTitle, rowHeading = 'h2', rowItems }: PageRow, row: number) {
  return (
    <TavloGrid key={row} container rowSpacing={3} className="TavloTemplate-row">
      {rowTitle && (
        <Grid size={WHOLE_ROW} className="TavloTemplate-rowTitle">
          <TavloTypography variant="subtitleA" componentType={rowHeading}>
            {rowTitle}
          </TavloTypography>
        </Grid>
      )}
      {rowItems.map((item, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the items of a row never change their order
        <Grid key={at} size={itemSize(rowItems.length)}>
          {item}
        </Grid>
      ))}
    </TavloGrid>
  );
}

/** The column width of each item in a row with this number of items. */
function itemSize(items: number) {
  return { xs: 4, md: items === 1 ? 8 : 4, lg: 12 / items };
}

const Region = styled(TavloGrid)({
  flexGrow: 1,
  alignItems: 'baseline',
  alignContent: 'flex-start',
  width: '100%',
  maxWidth: 1712,
  margin: '0 auto 40px',
  paddingInline: '24px calc(100% - 100vw + 24px)',
  [NARROW_MEDIA]: { paddingInline: '16px calc(100% - 100vw + 16px)' },
  '@media (min-width:1760px)': { paddingInline: 24 },
  '& .TavloTemplate-row + .TavloTemplate-row': { marginTop: 24 },
  '& .TavloTemplate-rowTitle': { margin: '8px 0 -8px', '& .TavloTypography-root': { color: '#282036' } },
  '&.TavloTemplate-hasTitlePostfix .TavloTextTooltip-root': { flex: '0 1 auto' },
  '&.TavloTemplate-full': { maxWidth: 'none', marginBottom: 80, paddingInline: 0 },
  '&.TavloTemplate-card': {
    '& .TavloTemplate-row > *': { display: 'grid' },
    '& .TavloCard-root': { marginTop: 0 },
  },
  '&.TavloTemplate-error': { justifyContent: 'center', marginBottom: 105, paddingTop: 40, color: '#282036' },
});
