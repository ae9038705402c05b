import { appSettings } from '../../../core';
import type { HelpCentreArticle } from './help-centre-article';

const attachments = `${appSettings.helpCenterUrl}/hc/article_attachments/`;

/** Links ask for a window of their own, and pictures come from the application's folder. */
function rewriteBody(body: string, imageBasePath: string): string {
  const linked = body.replaceAll('_self', '_blank');
  if (!linked.includes(attachments)) return linked;
  // The help centre tells a picture's file name as its alternative text.
  return linked.replaceAll(attachments, imageBasePath).replaceAll('" alt="', '/');
}

/** Articles that need no change stay the same objects. */
export function rewriteArticleHtml(
  articles: readonly HelpCentreArticle[],
  imageBasePath: string,
): HelpCentreArticle[] {
  return articles.map((article) => {
    const body = article.body && rewriteBody(article.body, imageBasePath);
    return body === article.body ? article : { ...article, body };
  });
}
