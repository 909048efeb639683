import { type PageSettings, takeTicket } from '#platform/shell/wire';

/** Runs before everything else in each document: from here on the page lives at its address as if it had always had it. */
export function openRoad(_settings: PageSettings): void {
  const { address, ticket } = takeTicket(location.href);
  if (ticket) history.replaceState(history.state, '', address);
}
