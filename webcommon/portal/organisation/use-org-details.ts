/*
 * Loads an organisation's details while its dialog is open and reports loading, success or failure
 * as one state. Opening, closing or another id starts afresh, and the cleanup marks the running
 * request as unwanted.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { identityApi, type OrgDetails } from '../requests/identity-api.ts';

/**
 * Neither details nor a failure means that loading goes on, or that the dialog is closed.
 */
export type OrgDetailsState = { details?: OrgDetails; hasFailed: boolean };

/** Loads the details each time the dialog opens. Discards a late response for another organisation. */
export function useOrgDetails(orgId: string, isOpen: boolean, handleError?: (error: unknown) => void): OrgDetailsState {
  const [state, setState] = useState<OrgDetailsState>({ hasFailed: false });
  // As an effect event it calls the latest `handleError` without being a dependency, so a new
  // callback doesn't load again.
  const failed = useEffectEvent((error: unknown) => {
    console.error('The details of the organisation could not be read:', error);
    handleError?.(error);
  });
  useEffect(() => {
    setState({ hasFailed: false });
    if (!isOpen) return;
    let isWanted = true;
    readDetails(orgId)
      .then((details) => isWanted && setState({ details, hasFailed: false }))
      .catch((error) => {
        if (!isWanted) return;
        failed(error);
        setState({ hasFailed: true });
      });
    return () => {
      isWanted = false;
    };
  }, [orgId, isOpen]);
  return state;
}

async function readDetails(id: string): Promise<OrgDetails> {
  const answer = await identityApi.getOrgDetails({ id });
  const details = answer?.data?.getOrgDetails;
  if (!details) throw new Error('The portal knows no details');
  const country = answer.data?.countriesList?.find(({ countryCode }) => countryCode === details.country)?.name;
  // Without a match in the list of countries, the code itself is shown.
  return { ...details, country: country ?? details.country };
}
