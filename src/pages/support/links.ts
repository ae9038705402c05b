/*
 * Builds the rows of links for the support page from the addresses in the application settings.
 * Each row pairs a title and an icon with the link and a short caption, which is the address
 * itself or a part of it. All rows are made once, when the module loads.
 */
import { appSettings } from '../../core';

export interface LinkRow {
  title: string;
  caption: string;
  link: string;
  icon: string;
}

/**
 * URL throws on an address without a scheme, so a malformed setting would already fail at import.
 */
const hostOf = (address: string) => new URL(address).host;
/** The manufacturer's public name on the platform. */
const handleOf = (address: string) => `@${new URL(address).pathname.slice(1)}`;

const { supportCenterUrl, integratorsGuideUrl, codeHostingUrl } = appSettings;
const { linkedInUrl, xUrl, facebookUrl, youTubeUrl } = appSettings;

export const integratorsGuide: LinkRow = {
  title: 'Integrators Guide',
  icon: 'fa-thin fa-memo',
  caption: hostOf(supportCenterUrl),
  link: integratorsGuideUrl,
};

export const supportCenterLinks: readonly LinkRow[] = [
  {
    title: 'Korvel Support Center',
    icon: 'fa-thin fa-circle-info',
    caption: hostOf(supportCenterUrl),
    link: supportCenterUrl,
  },
  { title: 'Github', icon: 'fa-brands fa-github', caption: codeHostingUrl, link: codeHostingUrl },
];

export const socialMediaLinks: readonly LinkRow[] = [
  { title: 'LinkedIn', icon: 'fa-brands fa-linkedin', caption: linkedInUrl, link: linkedInUrl },
  { title: 'X / Twitter', icon: 'fa-brands fa-x-twitter', caption: handleOf(xUrl), link: xUrl },
  { title: 'Facebook', icon: 'fa-brands fa-facebook', caption: handleOf(facebookUrl), link: facebookUrl },
  { title: 'YouTube', icon: 'fa-brands fa-youtube', caption: handleOf(youTubeUrl), link: youTubeUrl },
];
