/**
 * Holds the texts of the help guide in five languages, each with the same three keys under the
 * component's name, so a text that is added or renamed in one language has to be changed in the
 * others as well to keep them alike.
 */
export const helpGuideMessages = {
  en: {
    KHelpGuide: {
      title: 'Help',
      noArticlesFound: 'No help or guide articles found for the current page',
      defaultWarning: 'Not all the articles are relevant for a specific instrument and application',
    },
  },
  es: {
    KHelpGuide: {
      title: 'Ayuda',
      noArticlesFound: 'No hay artículos de ayuda para la página actual',
      defaultWarning: 'No todos los artículos valen para cada instrumento y aplicación',
    },
  },
  ja: {
    KHelpGuide: {
      title: 'ヘルプ',
      noArticlesFound: 'このページのヘルプ記事はありません',
      defaultWarning: '機器やアプリケーションによっては、当てはまらない記事もあります',
    },
  },
  pt: {
    KHelpGuide: {
      title: 'Ajuda',
      noArticlesFound: 'Não há artigos de ajuda para a página atual',
      defaultWarning: 'Nem todos os artigos se aplicam a cada instrumento e aplicação',
    },
  },
  zh: {
    KHelpGuide: {
      title: '帮助',
      noArticlesFound: '当前页面没有帮助文章',
      defaultWarning: '并非所有文章都适用于特定的仪器和应用',
    },
  },
};
