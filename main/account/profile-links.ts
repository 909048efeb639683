import { type CloudConfig, ProfileLink } from '#common';

/** The account page for a link, in the teacher's region; undefined if the link is unknown. */
export function profileAddress(link: ProfileLink, config: CloudConfig): string | undefined {
  switch (link) {
    case ProfileLink.DASHBOARD:
      return config.ONE_URL;
    case ProfileLink.ACCOUNT:
      return `${config.ONE_URL}/account`;
    case ProfileLink.LOGOUT: {
      const { LOGOUT_URI: logout_uri, CLIENT_ID: client_id, CANCEL_LOGOUT_URI: cancel_uri } = config;
      return `${config.OIDC_URL}/oidc/logout?${new URLSearchParams({ logout_uri, client_id, cancel_uri })}`;
    }
    default:
      return undefined;
  }
}
