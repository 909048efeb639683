import type { ComponentType } from 'react';
import { TavloButton, TavloCard, TavloTypography } from '#design';
import { useFormatter } from '#i18n/portal';
import {
  ErrorPage,
  type NavItem,
  type PageRow,
  PortalFooter,
  TavloTemplate,
  TavloTemplateContent,
  type TavloTemplateContentProps,
} from '#webcommon/portal';

interface Screen {
  title: string;
  width?: number;
  height?: number;
  Screen: ComponentType;
}

const PHONE = 414;

/** The single component that a window of this page shows, by the name in its address. */
export const screens: Readonly<Record<string, Screen>> = {
  rows: { title: 'Page with rows of cards', height: 760, Screen: Rows },
  'rows-narrow': { title: 'Page with rows of cards, narrow', width: PHONE, height: 760, Screen: Rows },
  titles: { title: 'Page with a way back, an explanation and actions', Screen: Titles },
  'titles-narrow': { title: 'The same, narrow', width: PHONE, Screen: Titles },
  primary: { title: 'Page of the first level', Screen: Primary },
  'primary-narrow': { title: 'Page of the first level, narrow', width: PHONE, Screen: Primary },
  nav: { title: 'Navigation, closed', Screen: ClosedNavigation },
  'nav-open': { title: 'Navigation with open branches', Screen: OpenNavigation },
  'nav-narrow': { title: 'Navigation, narrow', width: PHONE, Screen: NarrowNavigation },
  full: { title: 'Page that fills its whole width', Screen: Full },
  error: { title: 'Error page with a way back', height: 640, Screen: ErrorWithBack },
  'error-narrow': { title: 'Error page, narrow', width: PHONE, height: 640, Screen: ErrorWithBack },
  'error-button': { title: 'Error page with a button of its own', height: 640, Screen: ErrorWithButton },
  footer: { title: 'Footer', height: 420, Screen: Footer },
  'footer-narrow': { title: 'Footer, narrow', width: PHONE, height: 420, Screen: Footer },
  'footer-pinned': { title: 'Footer, pinned below a page', height: 520, Screen: PinnedFooter },
};

const cards = (...names: string[]) =>
  names.map((name) => (
    <TavloCard key={name} title={name}>
      <TavloTypography variant="body">{'In use since September. '.repeat(name.length % 3 || 1)}</TavloTypography>
    </TavloCard>
  ));

const rows: PageRow[] = [
  { rowTitle: 'Classrooms', rowItems: cards('Room 101', 'Library', 'Gym') },
  { rowTitle: 'Offices', rowItems: cards('Secretary', 'Staff room') },
  { rowItems: cards('Assembly hall') },
];

function Page(props: TavloTemplateContentProps) {
  return (
    <TavloTemplate appTitle="Device management">
      <TavloTemplateContent {...props} />
    </TavloTemplate>
  );
}

const text = <TavloTypography variant="body">Twelve panels are in use.</TavloTypography>;

function Rows() {
  return <Page type="card" pageTitle="Devices" pageContent={rows} />;
}

function Titles() {
  return (
    <Page
      pageTitle="Panels of the school"
      titleInfo="Every panel that has been online this year."
      titlePostfix="(12)"
      onBack={() => {}}
      actionItems={<TavloButton size="small">Add panel</TavloButton>}
    >
      {text}
    </Page>
  );
}

function Primary() {
  return (
    <Page pageTitle="Panels" titleProps={{ level: 'primary' }} titleInfo="Every panel that has been online this year.">
      {text}
    </Page>
  );
}

function Full() {
  return <Page type="full">{text}</Page>;
}

function ErrorWithBack() {
  return <ErrorPage error="An error occurred" message="Please try again later." onBack={() => {}} />;
}

function ErrorWithButton() {
  return (
    <TavloTemplate>
      <TavloTemplateContent
        type="error"
        pageTitle="You have no access to this page"
        errorMessage="Ask whoever manages your school's account."
        errorButton={<TavloButton>Ask for access</TavloButton>}
      />
    </TavloTemplate>
  );
}

function Footer() {
  return <PortalFooter copyRightYear={2026} languageCode={useFormatter().locale} />;
}

function PinnedFooter() {
  return (
    <>
      <Primary />
      <PortalFooter copyRightYear={2026} languageCode={useFormatter().locale} absolutePosTop={200} />
    </>
  );
}

const navItems: NavItem[] = [
  {
    nodeId: 'devices',
    label: 'Devices',
    icon: 'icon-timer-presets',
    childNodes: [
      { nodeId: 'groups', label: 'Groups' },
      {
        nodeId: 'panels',
        label: 'Panels of every building and floor of the school',
        childNodes: [
          { nodeId: 'online', label: 'Online' },
          { nodeId: 'offline', label: 'Offline' },
        ],
      },
    ],
  },
  {
    nodeId: 'updates',
    label: 'Updates',
    icon: 'icon-reload',
    childNodes: [{ nodeId: 'planned', label: 'Planned' }],
  },
  { nodeId: 'reports', label: 'Reports', icon: 'icon-academy', disabled: true },
];

function Navigation({ expanded, selected }: { expanded?: string[]; selected?: string }) {
  return (
    <TavloTemplate
      appTitle="Device management"
      appIcon="icon-timer-presets"
      navProps={{ navItems, defaultExpanded: expanded, defaultSelected: selected, 'aria-label': 'Device management' }}
    >
      <TavloTemplateContent pageTitle="Panels" titleProps={{ level: 'primary' }}>
        {text}
      </TavloTemplateContent>
    </TavloTemplate>
  );
}

function ClosedNavigation() {
  return <Navigation />;
}

function OpenNavigation() {
  return <Navigation expanded={['devices', 'panels']} selected="online" />;
}

/** The navigation bar is fixed below a header, so leave room for both. */
function NarrowNavigation() {
  return (
    <div style={{ paddingTop: 96 }}>
      <OpenNavigation />
    </div>
  );
}
