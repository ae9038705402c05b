// Made by the build from Markdown files: see scripts/help-texts.ts.

declare module 'virtual:help-articles' {
  export const helpArticles: {
    articles: import('./pages/support/help/help-centre-article').HelpCentreArticle[];
  };
}

declare module 'virtual:faq' {
  export const faqArticles: {
    articles: import('./pages/support/help/help-centre-article').HelpCentreArticle[];
  };
  /** By language. */
  export const faqSearchIndex: { en?: string };
}
