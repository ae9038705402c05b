/*
 * Builds the privacy policy as one Markdown string, with the maker's contact data and addresses
 * filled in from the application's settings. The rest is fixed text. Statements about behaviour,
 * such as the 30 days of log or the use of local storage, are not derived from the code that they
 * describe, so a change there has to be repeated here by hand.
 */
import { appSettings } from '../../core';

/**
 * Read once when the module loads, and the text is built right after, so a later change of the
 * settings doesn't reach it. In the contact block, the doubled backslash in the template yields a
 * single one, which at the end of a line is a line break in Markdown.
 */
const { makerAddress, makerPhone, makerEmail, makerSiteUrl, makerTermsUrl } = appSettings;

/** In Markdown. */
export const privacyPolicyText = `
This policy explains how Korvel processes personal data when you use the Talvane application. We do so under the
General Data Protection Regulation (GDPR) of the European Union, to keep the application working and to
make it better. It applies to this application only. Our [general terms and privacy policy](${makerTermsUrl})
are available on our website.

#### What we collect, and why

- **The application's activity log:** technical data and data about how the application is used, such as its
  version, the operating system, the serial number of the connected instrument, the functions used and the
  errors that occurred. We analyze it to find faults and to improve the application. The legal basis is our
  legitimate interest in doing so.
- **The support file:** when you ask our support for help, you may choose to create a file with the logs and
  the settings of the application and the instrument. It stays on your computer until you send it to us yourself. The
  legal basis is your consent.

#### How long we keep it

The log on your computer contains the last 30 days; you can clear it at any time on the Software page. Usage
data and support files that we have received are deleted when they are no longer needed for the purposes above.

#### With whom we share it

We use a cloud provider for error monitoring and for hosting, which processes the data on our behalf. We
do not share it with anyone else.

#### Cookies

The application uses no cookies. It keeps its state in the local storage of your computer, which is not sent to
any server.

#### Your rights

You have the right to

- access your data, and have it updated or deleted,
- have wrong data rectified,
- object to the processing, or have it restricted,
- receive your data in a form that you can use elsewhere,
- withdraw your consent at any time.

You also have the right to complain to a data-protection authority.

#### Contact

${makerAddress}\\
Telephone: ${makerPhone}\\
E-mail: [${makerEmail}](mailto:${makerEmail})\\
Website: [${makerSiteUrl}](${makerSiteUrl})
`;
