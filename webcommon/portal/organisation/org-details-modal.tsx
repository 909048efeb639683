/*
 * Shows an organisation in a dialog, with a button that leads to the request page for setting up
 * another. The hook loads the data while the dialog is visible, and its state decides between
 * three views: loading, details, or an error message with a link to support. The page that owns
 * the dialog decides whether it is open, and can take over the navigation.
 */
import styled from '@emotion/styled';
import { supportPages, TavloButtonLink, TavloLink, TavloModal, TavloTypography } from '#design';
import { getBrowserLanguage } from '#i18n';
import { useFormatter } from '#i18n/portal';
import { getConfigValue, isPortalOrigin } from '../page/addresses.ts';
import { redirectRouteStore } from '../page/kept-flags.ts';
import type { OrgDetails } from '../requests/identity-api.ts';
import { portalTelemetry } from '../statistics/portal-telemetry.ts';
import { TavloInfoList } from './info-list.tsx';
import { joinedNames } from './joined-names.ts';
import { useOrgDetails } from './use-org-details.ts';

export interface OrgDetailsModalProps {
  orgId: string;
  modalVisible: boolean;
  onModalClose: () => void;
  lang?: string;
  navigate?: (path: string) => void;
  /**
   * Replaces the whole built-in redirect, including the saved flag and the closing of the dialog.
   */
  handleRequestRedirect?: () => void;
  /** Returns true if it handles the action itself. */
  navigationInterceptorWrapper?: (action: () => void) => unknown;
  handleError?: (error: unknown) => void;
}

/** Shows the details of the teacher's organisation, and lets her switch to another one. */
export function OrgDetailsModal({
  orgId,
  modalVisible,
  onModalClose,
  lang = getBrowserLanguage(),
  navigate,
  handleRequestRedirect,
  navigationInterceptorWrapper,
  handleError,
}: OrgDetailsModalProps) {
  const { formatMessage } = useFormatter();
  const { details, hasFailed } = useOrgDetails(orgId, modalVisible, handleError);
  const title = formatMessage({ id: 'viewOrg.title' });
  const support = (text: string) => (
    <TavloLink href={supportPages(lang).contact} target="_blank" rel="noreferrer">
      {text}
    </TavloLink>
  );
  // The click is counted first, so it is recorded even if the page then holds back the navigation.
  const setUpAnother = () => {
    portalTelemetry.setUpAnotherOrg();
    const redirect = () => {
      // Saved before navigating, because `location.assign` leaves the page.
      redirectRouteStore.save();
      const path = `/request${location.search}`;
      // Routing within the page works only on the portal's own origin. Elsewhere the browser loads
      // the portal's address. Both keep the query, so `?currentOrg=5` gives
      // `/request?currentOrg=5`.
      if (isPortalOrigin() && navigate) navigate(path);
      else location.assign(`${getConfigValue('PORTAL_DOMAIN')}${path}`);
      onModalClose();
    };
    const action = handleRequestRedirect ?? redirect;
    // The wrapper gets the action to run it later, for example after a question to the user. If it
    // runs the action and returns nothing, the action runs twice.
    if (!navigationInterceptorWrapper?.(action)) action();
  };

  // The hook clears the failure when the dialog closes or the organisation changes, so reopening
  // tries again.
  if (hasFailed) {
    const message = formatMessage(
      { id: 'loadData.error.title', defaultMessage: 'Error loading {data}' },
      { data: title.toLowerCase() },
    );
    const description = formatMessage(
      {
        id: 'loadData.error.message',
        defaultMessage: 'Please try again. If this issue continues, please contact {support}.',
      },
      { support: support(formatMessage({ id: 'tavlo.support' })) },
    );
    return (
      <TavloModal
        type="feedback"
        open={modalVisible}
        onClose={onModalClose}
        messages={[{ type: 'error', message, description }]}
      />
    );
  }
  // Until the details arrive the dialog counts as loading. The button doesn't depend on them.
  return (
    <TavloModal type="informational" open={modalVisible} title={title} loading={!details} onClose={onModalClose}>
      <TavloTypography variant="body" sx={{ marginBottom: '8px' }}>
        {formatMessage({ id: 'viewOrg.text1' }, { Support: support(formatMessage({ id: 'support' })) })}
      </TavloTypography>
      {details && <Details details={details} />}
      <SetUp>
        <TavloButtonLink iconName="icon-add" onClick={setUpAnother}>
          {formatMessage({ id: 'viewOrg.field.SetUp' })}
        </TavloButtonLink>
      </SetUp>
    </TavloModal>
  );
}

function Details({ details }: { details: OrgDetails }) {
  const { formatMessage } = useFormatter();
  const { name, country, city, region, postalCode, userCount } = details;
  const domains = joinedNames(
    (details.domains ?? []).map((domain) => domain.name),
    formatMessage({ id: 'connect.comma' }),
    formatMessage({ id: 'connect.and' }),
  );
  // The order here is the order on the screen. Fields without a value keep their row, and a user
  // count of 0 shows as blank.
  const rows = [
    ['viewOrg.field.OrgName', name],
    ['viewOrg.field.CountryOrRegin', country],
    ['viewOrg.field.City', city],
    ['viewOrg.field.State', region],
    ['viewOrg.field.PostalCode', postalCode],
    ['viewOrg.field.Domain', domains],
    ['viewOrg.field.TotalUser', userCount || ''],
  ] as const;
  // The ids are translated here, so `rows` can stay a constant list of literal ids that the
  // formatter's types can check.
  return <TavloInfoList info={rows.map(([id, content]) => ({ label: formatMessage({ id }), content }))} />;
}

const SetUp = styled.div({ marginTop: 24 });
