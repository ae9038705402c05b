/**
 * An article in the format that a help center exports, so that an export can replace the application's own articles. The
 * other members of an export are not used.
 */
export interface HelpCentreArticle {
  title: string;
  name: string;
  /** The first label determines the pages on which the article is listed. */
  label_names: string[];
  /** HTML. */
  body?: string | null;
}
