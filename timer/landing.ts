import type { Landing } from '#webcommon/site';

/** The landing page for visitors. */
export const timerLanding: Landing = {
  icon: 'timer-icon-48.svg',
  tagline: 'landingPage.timerTagline',
  video: 'timer_video.webm',
  poster: 'HeroTimer.svg',
  features: [
    {
      id: 'all_in_one_landingpage',
      picture: 'settings.svg',
      heading: 'landingPage.timerFeature',
      details: 'landingPage.timerFeatureDetails',
    },
    {
      id: 'desktop_app_timer_landingpage',
      picture: 'laptop.svg',
      heading: 'landingPage.accessTimer',
      details: 'landingPage.accessTimerDetails',
    },
    {
      id: 'customize_timer_landingpage',
      picture: 'csv.svg',
      heading: 'landingPage.timerCustomize',
      details: 'landingPage.timerCustomizeDetails',
    },
  ],
  slides: [
    {
      file: 'analog_minutes.jpg',
      name: 'landingPage.image.primary',
      description: 'landingPage.timerCarousel.image.primary',
    },
    {
      file: 'clock_image.jpg',
      name: 'landingPage.image.secondary',
      description: 'landingPage.timerCarousel.image.secondary',
    },
    {
      file: 'stopwatch_image.jpg',
      name: 'landingPage.image.tertiary',
      description: 'landingPage.timerCarousel.image.tertiary',
    },
  ],
  picture: { id: 'timer-Image_landing', file: 'timer_dial.svg', caption: 'landingPage.timer.supports' },
  freeMessage: 'landingPage.timerFreeMessage',
  moreInfo: 'landingPage.timerMoreInfo',
  blogLinkId: 'landing-blog-link',
  articles: {
    fr: '/fr/blog/timer',
    it: '/it/blog/timer',
    es: '/es/blog/timer',
    pt: '/pt/blog/timer',
    nl: '/nl/blog/timer',
    de: '/de/blog/timer',
    'en-US': '/blog/timer',
  },
};
