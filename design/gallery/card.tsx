/*
 * Lays out the card's states in four captioned rows. Most of the cards are fixed examples; three
 * pieces of state drive the live ones: a refresh runs through a pretend reload, the clickable card
 * counts its presses, and the tabs swap the text below them. The gallery finds the file by its
 * place in the folder and uses the `title` and the default export.
 */
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { useState } from 'react';
import { TavloCard, TavloTypography } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Card';

export default function CardStates() {
  // Index of the chosen tab. The two `Tab`s have no `value`, so MUI numbers them by position: 0
  // shows the sounds text, 1 the themes. Reordering the tabs means changing the `tab === 0` test
  // as well.
  const [tab, setTab] = useState(0);
  const [clicks, setClicks] = useState(0);
  const [reloading, setReloading] = useState(false);
  // Stands in for a request: `loading` goes on at once and off again after 800 ms, long enough to
  // see the card's loading state.
  const reload = () => {
    setReloading(true);
    setTimeout(() => setReloading(false), 800);
  };
  return (
    <>
      <Row caption="editable, locked, read-only">
        <TavloCard title="Class 4b">Hover for the pencil.</TavloCard>
        <TavloCard title="Class 4b" locked>
          Hover for the lock.
        </TavloCard>
        <TavloCard title="Class 4b" readonly>
          Hover changes nothing.
        </TavloCard>
      </Row>
      <Row caption="icon, tooltip, refresh">
        <TavloCard
          title="Class 4b"
          titleExtra="Twenty-six children"
          icon={<i role="none" className="icon-delete" />}
          iconLabel="Delete"
          iconVisibleAlways
          onIconClick={() => {}}
        >
          A corner icon of its own.
        </TavloCard>
        <TavloCard title="Timetable" readonly onRefresh={reload} loading={reloading}>
          Reload me.
        </TavloCard>
      </Row>
      <Row caption="clickable, loading, error">
        <TavloCard id="card-clickable" title="Open" onCardClick={() => setClicks(clicks + 1)}>
          Pressed {clicks} times.
        </TavloCard>
        <TavloCard title="Loading" loading />
        <TavloCard title="Couldn't load the list" titleExtra="Try again in a minute." isError />
      </Row>
      <Row caption="header and tabs">
        <TavloCard headerProps={{ title: 'Lists', avatar: <i className="icon-edit-fill" /> }} readonly>
          With the framework's header.
        </TavloCard>
        <TavloCard withTabs readonly>
          <Tabs value={tab} onChange={(_, value) => setTab(value)} aria-label="Settings">
            <Tab label="Settings" />
            <Tab label="Styles" />
          </Tabs>
          <TavloTypography variant="body">{tab === 0 ? 'Sounds and colours' : 'Six themes'}</TavloTypography>
        </TavloCard>
      </Row>
    </>
  );
}
