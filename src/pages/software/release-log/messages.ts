/**
 * Supplies the texts around the release log in five languages, first by language code and then by
 * message key. Each language has the same seven keys; the object has no declared type, so a key
 * missing in one language is not reported here. Several texts are fragments without placeholders:
 * the welcome and the news heading end where a version or name has to follow, and the two feedback
 * parts leave room for something between them. A translation must therefore work with that fixed
 * order, which is why some end in a colon.
 */
export const releaseLogMessages = {
  en: {
    contactUsForFeedbackPt1: 'If you have feature suggestions or any feedback, please visit our',
    contactUsForFeedbackPt2:
      'to share your thoughts with us. Your input helps us improve and enhance your experience!',
    findReleaseLog: 'You can always find the release log on the Software > About page.',
    releaseLog: 'Release Log',
    welcomeVersion: 'Welcome to version',
    weValueFeedback: 'We Value Your Feedback!',
    whatsNewIn: "What's New in",
  },
  es: {
    contactUsForFeedbackPt1: 'Si tiene sugerencias de funciones o cualquier comentario, visite nuestro',
    contactUsForFeedbackPt2:
      'para compartir sus ideas con nosotros. Su opinión nos ayuda a mejorar su experiencia.',
    findReleaseLog: 'Siempre encontrará el registro de versiones en la página Software > Acerca de.',
    releaseLog: 'Registro de versiones',
    welcomeVersion: 'Le damos la bienvenida a la versión',
    weValueFeedback: '¡Valoramos su opinión!',
    whatsNewIn: 'Novedades de',
  },
  ja: {
    contactUsForFeedbackPt1: '機能のご提案やご意見がございましたら、こちらからお寄せください:',
    contactUsForFeedbackPt2: '皆様のご意見は、製品の改善に役立てられます。',
    findReleaseLog: 'リリースログは「ソフトウェア > 情報」ページでいつでもご覧いただけます。',
    releaseLog: 'リリースログ',
    welcomeVersion: 'ようこそ、バージョン',
    weValueFeedback: 'ご意見をお聞かせください',
    whatsNewIn: '新機能:',
  },
  pt: {
    contactUsForFeedbackPt1: 'Se tiver sugestões de funcionalidades ou comentários, visite o nosso',
    contactUsForFeedbackPt2:
      'para partilhar as suas ideias connosco. A sua opinião ajuda-nos a melhorar a sua experiência!',
    findReleaseLog: 'Pode sempre encontrar o registo de versões na página Software > Sobre.',
    releaseLog: 'Registo de versões',
    welcomeVersion: 'Bem-vindo à versão',
    weValueFeedback: 'Valorizamos a sua opinião!',
    whatsNewIn: 'Novidades em',
  },
  zh: {
    contactUsForFeedbackPt1: '如果您有功能建议或任何反馈,请访问我们的',
    contactUsForFeedbackPt2: '与我们分享您的想法。您的意见有助于我们改进产品,提升您的使用体验!',
    findReleaseLog: '您随时可以在"软件 > 关于"页面找到发布日志。',
    releaseLog: '发布日志',
    welcomeVersion: '欢迎使用版本',
    weValueFeedback: '我们重视您的反馈!',
    whatsNewIn: '新增内容:',
  },
};
