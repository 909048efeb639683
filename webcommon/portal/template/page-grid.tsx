import Grid, { type GridProps } from '@mui/material/Grid';
import { DirectionThemeProvider, classes as joined } from '#design';

export interface TavloGridProps extends Omit<GridProps, 'classes'> {
  classes?: { root?: string };
}

const breakpoints = { values: { xs: 0, sm: 415, md: 769, lg: 1168, xl: 1441 } };

/** The columns on which portal pages stand. */
export function TavloGrid({ columns = { xs: 4, md: 8, lg: 12 }, classes, ...others }: TavloGridProps) {
  return (
    <DirectionThemeProvider theme={{ breakpoints } as never}>
      <Grid columns={columns} columnSpacing={2} className={joined(classes?.root, 'TavloGrid')} {...others} />
    </DirectionThemeProvider>
  );
}
