import type { Landing } from '#webcommon/site';

/** The landing page for visitors. */
export const spinnerLanding: Landing = {
  icon: 'spinner-icon-48.svg',
  tagline: 'landingPage.spinnerTagline',
  video: 'spinner_video.webm',
  poster: 'HeroSpinner.svg',
  features: [
    {
      id: 'customize_spinner_landingpage',
      picture: 'settings.svg',
      heading: 'landingPage.designSpinner',
      details: 'landingPage.designSpinner.details',
    },
    {
      id: 'create_spinner_landingpage',
      picture: 'laptop.svg',
      heading: 'landingPage.accessSpinner',
      details: 'landingPage.accessSpinner.details',
    },
    {
      id: 'import_spinner_landingpage',
      picture: 'csv.svg',
      heading: 'landingPage.importLists',
      details: 'landingPage.importLists.details',
    },
  ],
  slides: [
    {
      file: 'spin_dial.jpg',
      name: 'landingPage.image.primary',
      description: 'landingPage.spinnerCcarousel.image.primary',
    },
    {
      file: 'spinner_list_editor.jpg',
      name: 'landingPage.image.secondary',
      description: 'landingPage.spinnerCcarousel.image.secondary',
    },
    {
      file: 'spinner_settings.jpg',
      name: 'landingPage.image.tertiary',
      description: 'landingPage.spinnerCcarousel.image.tertiary',
    },
  ],
  picture: {
    id: 'spinner-Image_landingpage',
    file: 'spinner-image.svg',
    caption: 'landingPage.supportedLanguages',
  },
  freeMessage: 'landingPage.freeMessage',
  moreInfo: 'landingPage.moreInfo',
  blogLinkId: 'landing-footer-blog',
  articles: {
    fr: '/fr/blog/spinner',
    it: '/it/blog/spinner',
    es: '/es/blog/spinner',
    pt: '/pt/blog/spinner',
    nl: '/nl/blog/spinner',
    de: '/de/blog/spinner',
    'en-US': '/blog/spinner',
  },
};
