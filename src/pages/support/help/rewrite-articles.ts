import { appSettings } from '../../../core';
import type { HelpCentreArticle } from './help-centre-article';

const attachments = `${appSettings.helpCenterUrl}/hc/article_attachments/`;

/** Makes links open in a window of their own, and loads pictures from the application's folder. */
function rewriteBody(body: string, imageBasePath: string): string {
  const linked = body.replaceAll('_self', '_blank');
  if (!linked.includes(attachments)) return linked;
  // The help center exports the file name of a picture as its alternative text.
  return linked.replaceAll(attachments, imageBasePath).replaceAll('" alt="', '/');
}

/** Returns the same object for an article that needs no change. */
export function rewriteArticleHtml(
  articles: readonly HelpCentreArticle[],
  imageBasePath: string,
): HelpCentreArticle[] {
  return articles.map((article) => {
    const body = article.body && rewriteBody(article.body, imageBasePath);
    return body === article.body ? article : { ...article, body };
  });
}
