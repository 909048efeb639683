/*
 * Wraps the design library's footer in the portal's texts and fills in what the caller leaves out.
 * The year, the four links and the tracker each fall back to a value of this deployment. Given a
 * top distance, the wrapper is taken out of the page flow and the footer gets a matching class.
 */
import { TavloFooter, type TavloFooterProps } from '#design';
import { type CatalogFamily, getBrowserLanguage } from '#i18n';
import { portalMessages } from '#i18n/portal';
import { PortalLanguageProvider } from '#webcommon';
import {
  getConfigValue,
  getCookiePolicyUrl,
  getOpenSourceUrl,
  getPrivacyPolicyUrl,
  getTermsUrl,
} from '../page/addresses.ts';
import { portalTelemetry } from '../statistics/portal-telemetry.ts';

/**
 * The class name is left out because the component derives it from absolutePosTop.
 */
export interface PortalFooterProps extends Omit<TavloFooterProps, 'className'> {
  /** Distance in pixels from the top of its container, if the footer is at a fixed position. */
  absolutePosTop?: number;
}

/** The maker's footer, with the addresses of this deployment. */
export function PortalFooter({
  languageCode = getBrowserLanguage(),
  copyRightYear,
  mixpanelProps,
  links = {},
  absolutePosTop,
  ...others
}: PortalFooterProps) {
  // With || an empty string counts as not given, so a blank link gets the deployment's address.
  // Without a year from caller or configuration, the current one is shown.
  return (
    <PortalLanguageProvider locale={languageCode} texts={portalMessages as CatalogFamily}>
      <div style={absolutePosTop ? { position: 'absolute', top: absolutePosTop, insetInline: 0 } : undefined}>
        <TavloFooter
          {...others}
          className={absolutePosTop ? 'absolute-positioned' : undefined}
          languageCode={languageCode}
          copyRightYear={copyRightYear || getConfigValue('COPYRIGHT_YEAR') || new Date().getFullYear()}
          mixpanelProps={{ tracker: mixpanelProps?.tracker ?? portalTelemetry }}
          links={{
            termsLink: links.termsLink || getTermsUrl(languageCode),
            openSourceLink: links.openSourceLink || getOpenSourceUrl(languageCode),
            cookieLink: links.cookieLink || getCookiePolicyUrl(languageCode),
            privacyLink: links.privacyLink || getPrivacyPolicyUrl(),
          }}
        />
      </div>
    </PortalLanguageProvider>
  );
}
