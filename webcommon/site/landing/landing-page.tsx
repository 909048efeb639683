import { type ReactNode, useRef } from 'react';
import type { MicroAppName } from '#common';
import { TavloButton, TavloLink, TavloTypography } from '#design';
import { type CatalogFamily, useFormatterOf } from '#i18n';
import { getAuthorizeUrl, getConfigValue, getRegisterUrl, PortalFooter } from '#webcommon/portal';
import { LandingCarousel, type Slide } from './landing-carousel.tsx';
import { landingPicture } from './landing-picture.ts';
import { writingOf } from './sentences.ts';
import './landing.css';

interface Feature {
  id: string;
  /** File name in the landing page's folder of pictures. */
  picture: string;
  heading: string;
  details: string;
}

/** Contents of an app's landing page. Texts are message ids; pictures are file names. */
export interface Landing {
  icon: string;
  tagline: string;
  video: string;
  poster: string;
  features: readonly Feature[];
  slides: readonly Slide[];
  /** The picture beside the carousel, with its caption. */
  picture: { id: string; file: string; caption: string };
  freeMessage: string;
  moreInfo: string;
  blogLinkId: string;
  /** Paths of the article about the app on the maker's marketing site, by language. */
  articles: Readonly<Record<string, string>> & { 'en-US': string };
}

interface Props {
  app: MicroAppName;
  landing: Landing;
}

/** The page for visitors: describes the app and links to the sign-in and registration. */
export function LandingPage({ app, landing }: Props) {
  const { formatMessage, locale } = useFormatterOf<CatalogFamily>();
  const text = (id: string) => formatMessage({ id });
  const registration = getConfigValue('FEATURES') || {};
  const { stop, blank } = writingOf(locale);
  const article = landing.articles[locale] ?? landing.articles['en-US'];

  const accountLine = (id: string, className?: string) => (
    <p>
      {text(landing.freeMessage) + stop + blank}
      {text('landingPage.existingUser')}{' '}
      <TavloLink id={id} className={className} href={getAuthorizeUrl(app)}>
        {text('landingPage.signIn')}
      </TavloLink>
    </p>
  );

  return (
    <div className="landing-main-container">
      <main id="landing-content" data-testid="landing-content" className="landing-container">
        {registration.DISABLE_REGISTRATION === 'true' ? (
          <SignInBanner app={app} landing={landing} />
        ) : (
          <section className="main-banner">
            <BannerTitle landing={landing} />
            <BannerVideo landing={landing} className="panel-display" />
            <div className="banner-actions">
              <TavloButton
                id="create-account-button"
                colorTheme="white"
                onClick={() => location.assign(getRegisterUrl(app))}
              >
                {text('landingPage.createAccount')}
              </TavloButton>
              {accountLine('landing-hero-signin')}
            </div>
          </section>
        )}
        <section className="vector-container">
          {landing.features.map(({ id, picture, heading, details }) => (
            <div key={id}>
              <img id={id} data-testid={id} src={landingPicture(picture)} alt="" />
              <TavloTypography variant="headerE" component="h2">
                {text(heading)}
              </TavloTypography>
              <TavloTypography variant="body" component="p">
                {text(details)}
              </TavloTypography>
            </div>
          ))}
        </section>
        <section className="carousal-container">
          <LandingCarousel slides={landing.slides} />
          <figure>
            <img
              id={landing.picture.id}
              data-testid={landing.picture.id}
              src={landingPicture(landing.picture.file)}
              alt=""
            />
            <TavloTypography variant="body" component="figcaption">
              {text(landing.picture.caption)}
            </TavloTypography>
          </figure>
        </section>
        <section className="signin-container">
          {registration.DISABLE_REGISTRATION === 'false' && (
            <TavloButton id="create-account" onClick={() => location.assign(getRegisterUrl(app))}>
              {text('landingPage.createAccount')}
            </TavloButton>
          )}
          {accountLine('landing-footer-signin', 'signin-fontcolor')}
          <p>
            {text(landing.moreInfo) + blank}
            <TavloLink
              id={landing.blogLinkId}
              className="signin-fontcolor"
              href={`${getConfigValue('MARKETING_URL')}${article}`}
              target="_blank"
              rel="noreferrer"
            >
              {text('landingPage.blog') + stop}
            </TavloLink>
          </p>
        </section>
      </main>
      <PortalFooter languageCode={locale} copyRightYear={new Date().getFullYear()} />
    </div>
  );
}

/** The target of the skip link: the button that creates an account or, if there is none, the visible sign-in button. */
export function findWayIn(): HTMLElement | null {
  const ids = ['create-account-button', 'EUBanner-signInButton', 'EUBanner-mobile-signInButton'];
  const buttons = ids.map((id) => document.getElementById(id));
  return buttons.find((button) => button?.checkVisibility()) ?? null;
}

/** The banner for sites that don't offer registration. */
function SignInBanner({ app, landing }: Props) {
  const { formatMessage } = useFormatterOf<CatalogFamily>();
  const signIn = (id: string) => (
    <TavloButton id={id} colorTheme="white" onClick={() => location.assign(getAuthorizeUrl(app))}>
      {formatMessage({ id: 'landingPage.signIn' })}
    </TavloButton>
  );
  return (
    <>
      <section className="EUBanner-root">
        <div>
          <BannerTitle landing={landing}>{signIn('EUBanner-signInButton')}</BannerTitle>
          <BannerVideo landing={landing} />
        </div>
      </section>
      <section className="EUBannerMobile-root">
        <BannerTitle landing={landing} />
        <BannerVideo landing={landing} />
        {signIn('EUBanner-mobile-signInButton')}
      </section>
    </>
  );
}

function BannerTitle({ landing, children }: { landing: Landing; children?: ReactNode }) {
  const { formatMessage } = useFormatterOf<CatalogFamily>();
  return (
    <div className="banner-title">
      <img src={landingPicture(landing.icon)} alt="" />
      <TavloTypography variant="headerB" component="h1">
        {formatMessage({ id: 'appTitle' })}
      </TavloTypography>
      <TavloTypography variant="headerE" component="p">
        {formatMessage({ id: landing.tagline })}
      </TavloTypography>
      {children}
    </div>
  );
}

/** Plays once automatically, and again when the pointer enters it. */
function BannerVideo({ landing, className }: { landing: Landing; className?: string }) {
  const video = useRef<HTMLVideoElement>(null);
  // Pausing the video soon after this makes the promise fail, which is harmless.
  const play = () => video.current?.play().catch(() => {});
  return (
    <div className={className ?? 'banner-video'}>
      <video
        ref={video}
        src={landingPicture(landing.video)}
        poster={landingPicture(landing.poster)}
        preload="auto"
        autoPlay
        muted
        playsInline
        aria-hidden
        tabIndex={-1}
        onPointerEnter={play}
        onPointerLeave={() => video.current?.pause()}
      />
    </div>
  );
}
