import styled from '@emotion/styled';
import Accordion from '@mui/material/Accordion';
import AccordionDetails from '@mui/material/AccordionDetails';
import AccordionSummary from '@mui/material/AccordionSummary';
import Backdrop from '@mui/material/Backdrop';
import { useState } from 'react';
import { classes, QUILVANE_TYPOGRAPHY_SUBTITLE_02 } from '#design';
import { NARROW_HEADER_HEIGHT } from '../frame/frame-look.ts';
import { findNavItem, type NavItem } from './nav-tree.ts';
import { TavloNav, type TavloNavProps } from './portal-nav.tsx';
import { useResettableState } from './use-resettable-state.ts';

export interface TavloMobileNavBarContainerProps extends TavloNavProps {
  /** Icon class, shown before the page's name. */
  appIcon?: string;
}

/**
 * The navigation in a narrow window: a bar below the header that shows the selected entry and opens the complete tree.
 */
export function TavloMobileNavBarContainer({ className, appIcon, ...nav }: TavloMobileNavBarContainerProps) {
  const { navItems, defaultSelected, onBeforeSelection } = nav;
  const [open, setOpen] = useState(false);
  const [shown, setShown] = useResettableState<Pick<NavItem, 'nodeId' | 'label'> | undefined>(
    [defaultSelected, navItems.length > 0],
    (now) => (defaultSelected ? (findNavItem(navItems, defaultSelected) ?? now) : navItems[0]),
  );
  const select: TavloNavProps['onBeforeSelection'] = (nodeId, path, label, childNodes) => {
    if (onBeforeSelection?.(nodeId, path, label)) return true;
    setShown({ nodeId, label });
    if (!childNodes?.length) setOpen(false);
    return false;
  };
  return (
    <div className={classes('TavloMobileNavBarContainer-root', className)}>
      <Bar square disableGutters expanded={open} onChange={(_, isOpen) => setOpen(isOpen)}>
        <AccordionSummary
          id="mobile-nav"
          aria-controls="mobile-nav-panel"
          expandIcon={<i className="icon-expand-more" />}
        >
          {shown && appIcon && (
            <span className="TavloMobileNavBarContainer-selected-icon">
              <i className={appIcon} />
            </span>
          )}
          {shown && <span className="TavloMobileNavBarContainer-selected-label">{shown.label}</span>}
        </AccordionSummary>
        <AccordionDetails>
          <TavloNav {...nav} isMobile onBeforeSelection={select} />
        </AccordionDetails>
      </Bar>
      <Backdrop open={open} onClick={() => setOpen(false)} sx={{ zIndex: 200 }} />
    </div>
  );
}

const Bar = styled(Accordion)({
  position: 'fixed',
  top: NARROW_HEADER_HEIGHT,
  insetInline: 0,
  zIndex: 201,
  boxShadow: 'none',
  '& .MuiAccordionSummary-root': { minHeight: 48, padding: 12 },
  '& .MuiAccordionSummary-content': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_02,
    alignItems: 'center',
    minWidth: 0,
    margin: 0,
    marginInlineEnd: 12,
    overflow: 'hidden',
    whiteSpace: 'nowrap',
  },
  '& .MuiAccordionSummary-expandIconWrapper': { color: '#49494C', fontSize: 24, lineHeight: 1 },
  '& .TavloMobileNavBarContainer-selected-icon': {
    flexShrink: 0,
    display: 'grid',
    placeItems: 'center',
    width: 24,
    height: 24,
    marginInlineEnd: 12,
    fontSize: 24,
    lineHeight: 1,
  },
  '& .TavloMobileNavBarContainer-selected-label': { overflow: 'hidden', color: '#282036', textOverflow: 'ellipsis' },
  '& .MuiAccordionDetails-root': {
    boxSizing: 'border-box',
    maxHeight: 'calc(100dvh - 104px)',
    padding: '16px 16px 32px',
    overflow: 'auto',
    background: '#F2F2F2',
  },
});
