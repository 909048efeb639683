import IconButton from '@mui/material/IconButton';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { useState } from 'react';
import { TavloWidgetThemeProvider } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Tabs and icon buttons of widgets';

export default function WidgetThemeStates() {
  const [tab, setTab] = useState('style');
  return (
    <TavloWidgetThemeProvider>
      <Row caption="tabs">
        <Tabs value={tab} onChange={(_, next) => setTab(next)} variant="fullWidth" style={{ width: 320 }}>
          <Tab value="style" label="Style" />
          <Tab value="interaction" label="Interaction" />
        </Tabs>
      </Row>
      <Row caption="icon button">
        <IconButton aria-label="Close settings">
          <i className="icon-close" />
        </IconButton>
      </Row>
    </TavloWidgetThemeProvider>
  );
}
