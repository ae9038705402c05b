const telemetryConnectionString: string = import.meta.env?.VITE_TELEMETRY_CONNECTION_STRING ?? '';

/** Settings of the manufacturer. The addresses are placeholders, and a release replaces them only here. */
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
  /** Server with the pictures of the help articles. */
  helpCenterUrl: 'https://support.example.com',
  /** A page from this host shows the switch for the developer mode. */
  testHostName: 'test.example.com',
  /** The content policy of the page, in the host module, must allow the same server. */
  mapTileUrl: 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
  /** For Azure Application Insights. Without an ingestion endpoint, no telemetry is sent. */
  telemetryConnectionString,
} as const;
