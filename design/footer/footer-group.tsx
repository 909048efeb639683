import Accordion from '@mui/material/Accordion';
import AccordionDetails from '@mui/material/AccordionDetails';
import AccordionSummary from '@mui/material/AccordionSummary';
import { Children, type ReactNode, useEffect, useState } from 'react';
import { classes } from '../base/classes.ts';

interface Props {
  name: 'support' | 'policy';
  title: string;
  tabIndex: number;
  children: ReactNode;
}

/** A group of links that can be expanded. It becomes wider immediately, and narrower only after it has closed. */
export function FooterGroup({ name, title, tabIndex, children }: Props) {
  const [open, setOpen] = useState(false);
  const [wide, setWide] = useState(false);
  useEffect(() => {
    if (open) return setWide(true);
    const timer = setTimeout(() => setWide(false), 100);
    return () => clearTimeout(timer);
  }, [open]);
  const detailsId = `footer-${name}-details`;
  return (
    <Accordion
      disableGutters
      elevation={0}
      square
      expanded={open}
      onChange={(_, expanded) => setOpen(expanded)}
      aria-controls={detailsId}
      className={classes((open || wide) && 'portalAccordion-expanded')}
      // The links are a list already, so a region around them would only add noise for screen readers.
      slotProps={{ region: { role: 'presentation', 'aria-labelledby': undefined, id: undefined } }}
    >
      <AccordionSummary
        id={`footer-${name}`}
        role="button"
        aria-expanded={open}
        aria-haspopup="listbox"
        aria-label={title}
        tabIndex={tabIndex}
        expandIcon={<i className="icon-expand-more" />}
      >
        {title.toUpperCase()}
      </AccordionSummary>
      <AccordionDetails role="list" id={detailsId} className={`TavloFooter-${name}`}>
        {Children.map(children, (child) => (
          // biome-ignore lint/a11y/useSemanticElements: as above
          <div role="listitem">{child}</div>
        ))}
      </AccordionDetails>
    </Accordion>
  );
}
