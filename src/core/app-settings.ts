const telemetryConnectionString: string = import.meta.env?.VITE_TELEMETRY_CONNECTION_STRING ?? '';

/**
 * What belongs to the maker and not to the program. The addresses are neutral placeholders: a
 * release sets its own here, and nowhere else.
 */
export const appSettings = {
  appTitle: 'Korvel Talvane',
  makerNotice: '© Korvel. All rights reserved.',
  makerAddress: 'Korvel, 1 Example Street, 1000 Example',
  makerPhone: '+00 00 00 00 00',
  makerEmail: 'privacy@example.com',
  makerSiteUrl: 'https://www.example.com/',
  makerTermsUrl: 'https://www.example.com/terms',
  productPageUrl: 'https://www.example.com/talvane1000',
  supportCenterUrl: 'https://support.example.com/',
  supportEmail: 'support@example.com',
  integratorsGuideUrl: 'https://www.example.com/integrators-guide',
  codeHostingUrl: 'https://code.example.com/korvel',
  linkedInUrl: 'https://linkedin.example.com/korvel',
  xUrl: 'https://x.example.com/korvel',
  facebookUrl: 'https://facebook.example.com/korvel',
  youTubeUrl: 'https://youtube.example.com/korvel',
  /** Where the help centre keeps the pictures of its articles. */
  helpCenterUrl: 'https://support.example.com',
  /** A page served from this host offers the switch for the developer mode. */
  testHostName: 'test.example.com',
  /** The page's content policy, in the host, has to allow the same server. */
  mapTileUrl: 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
  /** Of Azure Application Insights. Without an ingestion endpoint nothing is sent. */
  telemetryConnectionString,
} as const;
