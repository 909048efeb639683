import { ChannelJwt, type ChannelTokenClaims } from '../protocol/index.ts';
import { addUrlSearchParam, getQueryParam, removeUrlSearchParam } from '../util/index.ts';
import type { HostPage } from './host-page.ts';

/** What a page knows of its channel before it connects. */
export interface Bootstrap {
  channelId: string;
  token?: string;
  hostDomain?: string;
  transportType?: string;
}

type ChannelContext = Pick<ChannelTokenClaims, 'hostDomain' | 'transportType'>;

/**
 * Finds the channel and the token: in the caller's arguments, the page's address, and the bridge on its window, in this
 * order.
 */
export function resolveBootstrap(
  page: HostPage,
  given: string | { token?: string; channelId?: string } = {},
): Bootstrap {
  const { token = getToken(page), channelId } = typeof given === 'string' ? { token: given } : given;
  if (token) {
    const claims = ChannelJwt.readToken(token);
    const { hostDomain, transportType } = claims;
    return { token, channelId: channelId ?? claims.channelId, hostDomain, transportType };
  }
  const known = channelId ?? getBootstrapChannelId(page);
  if (!known) throw new Error('No token found to initialize client');
  const bridge = page.deskhostWidget;
  const fromBridge = bridge && { transportType: bridge.transportType ?? 'deskhost' };
  return { channelId: known, ...(restoreChannelContext(page, known) ?? fromBridge) };
}

/** Whether the page has the information to reach a hub. */
export function hasBootstrap({ deskhostWidget, location }: HostPage): boolean {
  if (deskhostWidget?.token || deskhostWidget?.channelId) return true;
  return ['token', 'channel'].some((key) => location && getQueryParam(location.href, key));
}

/** Stores the channel's transport, so that a reloaded page finds it without a token. */
export function persistChannelContext(page: HostPage, claims: ChannelTokenClaims): void {
  const { channelId, hostDomain, transportType } = claims;
  try {
    page.sessionStorage?.setItem(channelContextKey(channelId), JSON.stringify({ hostDomain, transportType }));
  } catch {
    // A page without storage uses its bridge again.
  }
}

export function channelContextKey(channelId: string): string {
  return `qvn.channel-context.${channelId}`;
}

function restoreChannelContext(page: HostPage, channelId: string): ChannelContext | undefined {
  try {
    return JSON.parse(page.sessionStorage?.getItem(channelContextKey(channelId)) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}

function getToken(page: HostPage): string | undefined {
  try {
    return getUrlToken(page) ?? page.deskhostWidget?.token;
  } catch (error) {
    console.error('Error initializing client', error);
    return undefined;
  }
}

function getBootstrapChannelId(page: HostPage): string | undefined {
  const fromAddress = page.location && getQueryParam(page.location.href, 'channel');
  return fromAddress || page.deskhostWidget?.channelId;
}

/**
 * Reads the token from the page's address and removes it there, so that it is neither copied nor used again after a
 * reload.
 */
function getUrlToken(page: HostPage): string | undefined {
  const token = page.location && getQueryParam(page.location.href, 'token');
  if (!token) return undefined;
  replaceUrlTokenWithChannelId(page, token);
  return token;
}

function replaceUrlTokenWithChannelId({ location, history }: HostPage, token: string): void {
  if (!location || !history) return;
  let address = removeUrlSearchParam(location.href, 'token');
  try {
    address = addUrlSearchParam(address, 'channel', ChannelJwt.readToken(token).channelId);
  } catch {
    // The token can't be read, so the channel is unknown.
  }
  history.replaceState(history.state, '', address);
}
