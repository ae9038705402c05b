import { answerEndPattern, answerEndWords } from '../../basics';
import { checksum, maskEthernetLine } from './ethernet-line';
import { SECRET_MASK } from './secret-mask';

// A closing quote is one that no letter or digit follows: the instrument's texts know no escaping.
const quotedBy = (quote: string) => String.raw`(?:[^${quote}\r\n]|${quote}(?=[A-Za-z0-9]))+`;
const quotedText = quotedBy('"');

/** Mistyped forms count as well: the instrument's error text quotes an argument that it doesn't know. */
const passwordLabel = String.raw`password["']?(?:[ \t]*[=:][ \t]*|[ \t]+(?=["']))`;
const labelled = new RegExp(
  String.raw`(${passwordLabel})(?:(")${quotedText}|(')${quotedBy("'")}|(?!\*{8})[^"',\s][^,\r\n]*)`,
  'gi',
);

/** The whole reply to GETETH: method, address, netmask, gateway, password. */
const positionalEthernetReply = new RegExp(
  String.raw`^("?(?:DHCP|STATIC)"?(?:,[^,\r\n]*){3},")${quotedText}`,
  'gim',
);

const ethernetParameters = ['IPMETHOD', 'IP', 'NETMASK', 'GATEWAY', 'PASSWORD'];
const plainField = String.raw`(?:[A-Z]+=)?(?:"[^",]*"|[^",]*)`;
const passwordField = String.raw`(?:PASSWORD=)?"(.*)"`;
/** Lines of a reply that contain no value: the last line, and empty lines. */
const lineWithoutValue = answerEndPattern('wholeLine', ['', ...answerEndWords]);

/** Masks one whole line of a reply. */
export type LineMask = (line: string) => string;

/** What was damaged on its way can't be read, and may be anything: all of it goes. */
function maskLineBy(form: RegExp, line: string): string {
  const match = form.exec(line);
  if (!match) return SECRET_MASK;
  const password = match[1];
  if (!password) return line;
  const start = line.lastIndexOf(`"${password}"`) + 1;
  return line.slice(0, start) + SECRET_MASK + line.slice(start + password.length).replace(checksum, '');
}

/** For a request whose reply holds the network password. Only the request tells which of the values it is. */
export function lineMaskFor(request: string): LineMask | undefined {
  const asked = /\bGETETH(?!LIM)((?:,\w+)*)/i.exec(request)?.[1];
  if (asked === undefined) return undefined;
  const names = asked === '' ? ethernetParameters : asked.slice(1).toUpperCase().split(',');
  if (!names.includes('PASSWORD')) return undefined;
  const fields = names.map((name) => (name === 'PASSWORD' ? passwordField : plainField)).join(',');
  const form = new RegExp(String.raw`^(?:\$PKRV,(?:GETETH,)?)?${fields}(?:\*[0-9A-F]{2})?$`, 'i');
  return (line) => (lineWithoutValue.test(line) ? line : maskLineBy(form, line));
}

/**
 * Puts asterisks in the place of the instrument's network password, wherever text of the command link
 * is shown or kept. `request` is the command that a reply belongs to.
 */
export function maskSecrets(text: string, request = ''): string {
  const maskLine = lineMaskFor(request);
  if (maskLine) return text.replace(/[^\r\n]+/g, maskLine);
  return text
    .replace(/[^\r\n]+/g, maskEthernetLine)
    .replace(
      labelled,
      (_whole, label: string, double = '', single = '') => label + double + single + SECRET_MASK,
    )
    .replace(positionalEthernetReply, `$1${SECRET_MASK}`);
}
