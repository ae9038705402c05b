/*
 * Turns help centre articles into FAQ entries. Articles without the FAQ label are dropped, and the
 * bodies of the others are rewritten for display inside the application.
 */
import { appSettings } from '../../../core';
import type { HelpCentreArticle } from '../help/help-centre-article';

export interface FaqEntry {
  /** Counts from 1, in the order of the articles. */
  id: number;
  label: string;
  /** HTML. */
  rawPath: string;
  userOnly: false;
}

const FAQ_LABEL = 'korvelTalvaneFaq';
/**
 * Attachment addresses occur with and without a language part, so both forms are known.
 */
const attachments = ['en-us/', ''].map(
  (language) => `${appSettings.helpCenterUrl}/hc/${language}article_attachments/`,
);

function localImage(address: string): string {
  const prefix = attachments.find((known) => address.includes(known)) ?? '';
  const path = prefix ? address.replace(prefix, 'images/zendesk/') : address;
  // An address without a picture's extension is taken as a folder: an attachment 123 becomes
  // images/zendesk/123/image.png.
  return /png|jpg/.test(address) ? path : `${path}/image.png`;
}

/** Makes links open in a window of their own, and loads pictures from the application's folder. */
function rewriteBody(body: string): string {
  const page = new DOMParser().parseFromString(body.replaceAll('_self', '_blank'), 'text/html');
  for (const image of page.querySelectorAll('img')) {
    image.setAttribute('src', localImage(image.getAttribute('src') ?? ''));
  }
  return page.body.innerHTML;
}

export function extractFaqArticles(articles: readonly HelpCentreArticle[]): FaqEntry[] {
  // Numbered after the filter, so the ids run from 1 without gaps. A missing body becomes empty.
  return articles
    .filter(({ label_names: labels }) => labels.includes(FAQ_LABEL))
    .map(({ title, body }, index) => ({
      id: index + 1,
      label: title,
      rawPath: rewriteBody(body ?? ''),
      userOnly: false,
    }));
}
