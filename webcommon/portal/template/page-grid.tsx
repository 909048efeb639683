/*
 * Wraps the MUI grid in a theme with the portal's own breakpoints, so that sizes such as `md`
 * switch at these widths.
 */
import Grid, { type GridProps } from '@mui/material/Grid';
import { createTheme } from '@mui/material/styles';
import { DirectionThemeProvider, classes as joined } from '#design';

export interface TavloGridProps extends Omit<GridProps, 'classes'> {
  classes?: { root?: string };
}

/**
 * `WHOLE_ROW` has no `sm` entry, so its `xs` value holds up to 768 pixels. A window of 800 gets 8
 * columns, one of 1168 gets 12.
 */
const { breakpoints, spacing } = createTheme({
  breakpoints: { values: { xs: 0, sm: 415, md: 769, lg: 1168, xl: 1441 } },
});
const theme = { breakpoints, spacing };

/** The column width of an item that fills a row. */
export const WHOLE_ROW = { xs: 4, md: 8, lg: 12 } as const;

/** The column grid of portal pages. */
export function TavloGrid({ columns = WHOLE_ROW, classes, className, ...others }: TavloGridProps) {
  // `others` comes after `columnSpacing`, so a caller can override the spacing.
  return (
    <DirectionThemeProvider theme={theme}>
      <Grid columns={columns} columnSpacing={2} {...others} className={joined(classes?.root, 'TavloGrid', className)} />
    </DirectionThemeProvider>
  );
}
