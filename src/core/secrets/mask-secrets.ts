import { answerEndPattern, answerEndWords } from '../../basics';
import { checksum, maskEthernetLine } from './ethernet-line';
import { SECRET_MASK } from './secret-mask';

// A quote followed by a letter or digit is part of the text, because the instrument doesn't escape quotes.
const quotedBy = (quote: string) => String.raw`(?:[^${quote}\r\n]|${quote}(?=[A-Za-z0-9]))+`;
const quotedText = quotedBy('"');

/** Includes mistyped forms, because the instrument quotes unknown arguments in its error texts. */
const passwordLabel = String.raw`password["']?(?:[ \t]*[=:][ \t]*|[ \t]+(?=["']))`;
const labeled = new RegExp(
  String.raw`(${passwordLabel})(?:(")${quotedText}|(')${quotedBy("'")}|(?!\*{8})[^"',\s][^,\r\n]*)`,
  'gi',
);

/** The complete reply to GETETH: method, address, netmask, gateway, password. */
const positionalEthernetReply = new RegExp(
  String.raw`^("?(?:DHCP|STATIC)"?(?:,[^,\r\n]*){3},")${quotedText}`,
  'gim',
);

const ethernetParameters = ['IPMETHOD', 'IP', 'NETMASK', 'GATEWAY', 'PASSWORD'];
const plainField = String.raw`(?:[A-Z]+=)?(?:"[^",]*"|[^",]*)`;
const passwordField = String.raw`(?:PASSWORD=)?"(.*)"`;
/** Lines of a reply that contain no value: the last line, and empty lines. */
const lineWithoutValue = answerEndPattern('wholeLine', ['', ...answerEndWords]);

/** Masks the secrets in one complete line of a reply. */
export type LineMask = (line: string) => string;

/**
 * Masks the password in a line of the given form. Any other line is damaged and can contain the password anywhere, so
 * the whole line is masked.
 */
function maskLineBy(form: RegExp, line: string): string {
  const match = form.exec(line);
  if (!match) return SECRET_MASK;
  const password = match[1];
  if (!password) return line;
  const start = line.lastIndexOf(`"${password}"`) + 1;
  return line.slice(0, start) + SECRET_MASK + line.slice(start + password.length).replace(checksum, '');
}

/**
 * Returns a function that masks the reply to `request`, or undefined if the reply contains no password. Only the
 * request shows which value is the password.
 */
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
 * Replaces the instrument's network password by asterisks. All text of the command connection must pass through this
 * before it is shown or stored. `request` is the command that a reply belongs to.
 */
export function maskSecrets(text: string, request = ''): string {
  const maskLine = lineMaskFor(request);
  if (maskLine) return text.replace(/[^\r\n]+/g, maskLine);
  return text
    .replace(/[^\r\n]+/g, maskEthernetLine)
    .replace(
      labeled,
      (_whole, label: string, double = '', single = '') => label + double + single + SECRET_MASK,
    )
    .replace(positionalEthernetReply, `$1${SECRET_MASK}`);
}
