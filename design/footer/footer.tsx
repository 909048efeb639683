import Divider from '@mui/material/Divider';
import useMediaQuery from '@mui/material/useMediaQuery';
import { type TavloMessage, useFormatter } from '#i18n/design';
import badge from '../assets/LA_icon_2023.svg?url';
import { classes } from '../base/classes.ts';
import { onEnterKeyPress } from '../base/keys.ts';
import { TavloLink } from '../link/link.tsx';
import { FooterGroup } from './footer-group.tsx';
import { accessibilityStatement, type FooterLinks, policyPages, socialPage, supportPages } from './footer-links.ts';
import { Footer } from './footer-look.ts';

/** Gets events for the user's clicks in the footer. */
export interface FooterTracker {
  /**
   * Runs synchronously inside the click handler. An exception here would keep a social icon from
   * opening its page, because that call comes afterwards.
   */
  mixpanelTrackHelper(event: string, properties?: Record<string, string>): void;
}

export interface TavloFooterProps {
  copyRightYear?: number | string;
  /** Passed on to the maker's pages. */
  languageCode?: string;
  /**
   * Each address falls back separately: with only `termsLink` given, the other policies still lead
   * to the maker's pages.
   */
  links?: FooterLinks;
  /**
   * Both levels are optional. Without a tracker the clicks do their work unreported.
   */
  mixpanelProps?: { tracker?: FooterTracker };
  /** Applied to every focusable element in the footer. */
  tabIndex?: number;
  role?: string;
  /** Makes the footer the target of a skip link. */
  skipTo?: boolean;
  className?: string;
}

/**
 * `network` selects the address and is the accessible name, while `medium` is what the tracker
 * receives. They differ for X, which is still reported as "Twitter", so changing `medium` would
 * split the statistics. `as const` keeps the names as literals, as `socialPage` requires.
 */
const social = [
  { network: 'Facebook', medium: 'Facebook', icon: 'icon-social-facebook' },
  { network: 'X', medium: 'Twitter', icon: 'icon-social-x-fill' },
  { network: 'LinkedIn', medium: 'LinkedIn', icon: 'icon-social-linkedin' },
] as const;

/**
 * Sent with the policy links only; the support links have no properties.
 */
const FROM_FOOTER = { accessPoint: 'footer' };

/** The footer of the maker's web pages. Every link opens a new page and is reported to the tracker first. */
export function TavloFooter({
  copyRightYear,
  languageCode = 'en',
  links = {},
  mixpanelProps,
  tabIndex = 0,
  role = 'contentinfo',
  skipTo = false,
  className,
}: TavloFooterProps) {
  const { formatMessage } = useFormatter();
  // With `noSsr` the first render already uses the real width, instead of starting with false and
  // rendering again. A phone matches both queries, so the class below tests for the phone first:
  // 400px is mobile, 600px is tablet, and 770px is neither.
  const isPhone = useMediaQuery('(max-width:415px)', { noSsr: true });
  const isTablet = useMediaQuery('(max-width:769px)', { noSsr: true });
  // Leaves the second argument out when there are no properties, so the tracker doesn't get an
  // explicit undefined.
  const track = (event: string, properties?: Record<string, string>) =>
    properties
      ? mixpanelProps?.tracker?.mixpanelTrackHelper(event, properties)
      : mixpanelProps?.tracker?.mixpanelTrackHelper(event);
  // Read during rendering, which is why `setMakerSites` has to run before the first one.
  const support = supportPages(languageCode);
  const policies = policyPages(links, languageCode);

  // A plain function that returns an element, not a component. A component defined in here would
  // be a new type on every render, and React would mount its links afresh each time. The click
  // handler only tracks and doesn't cancel the event, so the browser still follows `href`.
  const link = (
    id: TavloMessage['id'],
    defaultMessage: string,
    href: string,
    event: string,
    properties?: Record<string, string>,
  ) => (
    <TavloLink
      className="TavloFooter-link"
      mode="white"
      target="_blank"
      rel="noreferrer"
      href={href}
      tabIndex={tabIndex}
      onClick={() => track(event, properties)}
    >
      {formatMessage({ id, defaultMessage })}
    </TavloLink>
  );
  // Builds the accessible name for the icons and the badge, for example "Facebook (opens in new
  // page)". The name is a placeholder in the message, so a translation can put it anywhere in the
  // sentence.
  const opensNewPage = (name: string) =>
    formatMessage(
      { id: 'tavlo.accessibility.opensNewPage.label', defaultMessage: '{link} (opens in new page)' },
      { link: name },
    );
  // The id is present only with `skipTo`. Ids must be unique in a page, so set it only where no
  // other element is the skip target.
  return (
    <Footer
      role={role}
      id={skipTo ? 'tavlo-main' : undefined}
      className={classes(
        className,
        'TavloFooter-root',
        isPhone ? 'TavloFooter-mobile' : isTablet && 'TavloFooter-tablet',
      )}
    >
      <div className="TavloFooter-content">
        <div className="TavloFooter-body">
          <div className="TavloFooter-links">
            <FooterGroup
              name="support"
              title={formatMessage({ id: 'tavlo.footer.support', defaultMessage: 'Support' })}
              tabIndex={tabIndex}
            >
              {link('tavlo.footer.support.community', 'Community', support.community, 'Community Support')}
              {link('tavlo.footer.support.contact', 'Contact Support', support.contact, 'Contact Support')}
            </FooterGroup>
            <FooterGroup
              name="policy"
              title={formatMessage({ id: 'tavlo.footer.policies', defaultMessage: 'Policies' })}
              tabIndex={tabIndex}
            >
              {link('tavlo.footer.termsOfUse', 'Terms of Use', policies.termsLink, 'View Terms of Use', FROM_FOOTER)}
              {link(
                'tavlo.footer.openSource',
                'Open Source Software',
                policies.openSourceLink,
                'View Open Source Software',
                FROM_FOOTER,
              )}
              {link(
                'tavlo.footer.privacyPolicy',
                'Privacy Policy',
                policies.privacyLink,
                'View Privacy Policy',
                FROM_FOOTER,
              )}
              {link(
                'tavlo.footer.cookiePolicy',
                'Cookie Policy',
                policies.cookieLink,
                'View Cookie Policy',
                FROM_FOOTER,
              )}
            </FooterGroup>
          </div>
          <ul className="TavloFooter-social">
            {social.map(({ network, medium, icon }) => {
              // Shared by click and Enter: a span with the role of a link neither follows an
              // address nor reacts to the keyboard by itself.
              const open = () => {
                track('Click Social Link', { Media: medium });
                // The address is looked up on the click, not on rendering. With 'noreferrer' the
                // call returns null even on success, so its result can't tell whether the page
                // opened.
                window.open(socialPage(network), '_blank', 'noreferrer');
              };
              return (
                <li key={network}>
                  {/* biome-ignore lint/a11y/useSemanticElements: an icon of the icon font */}
                  <span
                    role="link"
                    tabIndex={tabIndex}
                    className={`icon-social ${icon}`}
                    aria-label={opensNewPage(network)}
                    onClick={open}
                    onKeyDown={(event) => onEnterKeyPress(event, open)}
                  />
                </li>
              );
            })}
          </ul>
        </div>
        <Divider aria-hidden />
        <div className="TavloFooter-body TavloFooter-bottom">
          <div className="TavloFooter-copyright">
            {formatMessage(
              { id: 'tavlo.footer.copyright', defaultMessage: '©{copyRightYear} QUILVANE. ALL RIGHTS RESERVED.' },
              { copyRightYear },
            )}
          </div>
          {/* biome-ignore lint/a11y/useAnchorContent: the image has a label */}
          <a
            className="TavloFooter-eA"
            href={accessibilityStatement()}
            target="_blank"
            rel="noreferrer"
            tabIndex={tabIndex}
            aria-labelledby="accessibility-icon"
            onClick={() => track('Click Essential Accountability')}
          >
            <img
              id="accessibility-icon"
              aria-hidden
              src={badge}
              width={64}
              height={24}
              alt={opensNewPage(
                formatMessage({
                  id: 'tavlo.footer.eaIcon.alt',
                  defaultMessage: 'Level Access website accessibility icon',
                }),
              )}
            />
          </a>
        </div>
      </div>
    </Footer>
  );
}
