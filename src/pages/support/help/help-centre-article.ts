/**
 * An article as a help centre exports it. An export carries much more, which nobody reads, so that one can take the
 * place of the application's own articles.
 */
export interface HelpCentreArticle {
  title: string;
  name: string;
  /** The first tells on which pages the article is listed. */
  label_names: string[];
  /** HTML. */
  body?: string | null;
}
