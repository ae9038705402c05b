import { maskRefusalReason } from './refusal-reason';
import { SECRET_MASK } from './secret-mask';

/** A command with the network settings, and the text before and after it. Commands for limits contain no secret. */
const ethernetCommand = /^(.*?)([GS]ETETH(?!LIM))(.*)$/i;

const either = (value: string) => `(?:"${value}"|${value})`;
/** Fields that are not masked: the other parameters, names without a value, and masked passwords. */
const harmlessFields = [
  String.raw`IPMETHOD\s*=\s*${either('(?:DHCP|STATIC)?')}`,
  String.raw`DHCP\s*=\s*${either('(?:ON|OFF)?')}`, // in data files of another instrument family
  String.raw`(?:IP|NETMASK|GATEWAY)\s*=\s*${either(String.raw`(?:\d{1,3}(?:\.\d{1,3}){0,3})?`)}`,
  String.raw`(?:PASSWORD\s*=\s*)?${either(String.raw`(?:\*{8})?`)}`,
  'IPMETHOD|IP|NETMASK|GATEWAY|PASSWORD',
];
const harmlessField = new RegExp(String.raw`^\s*(?:${harmlessFields.join('|')})\s*$`, 'i');
const passwordLabel = /^\s*(?:PASSWORD\s*=\s*)?"?/i;

const frame = /\$PKRV,.*$/i;
/** The checksum would reveal the masked text, so it is removed too. */
export const checksum = /\*[0-9A-F]{2}\s*$/i;
/** The end of the application's own messages about a command. */
const restOfMessage = / failed(?: with .*)?$/;

function splitBefore(end: RegExp, text: string): [text: string, end: string] {
  const index = text.search(end);
  return index === -1 ? [text, ''] : [text.slice(0, index), text.slice(index)];
}

/**
 * Masks every field that is not a valid other parameter, because the user may have mistyped the name of the password.
 * The password can contain commas, so everything from the first to the last such field is masked as one.
 */
function maskFields(text: string): string {
  const fields = text.split(',');
  const isSecret = (field: string) => !harmlessField.test(field);
  const first = fields.findIndex(isSecret);
  if (first === -1) return text;
  const next = fields.findLastIndex(isSecret) + 1;
  const secret = fields.slice(first, next).join(',');
  const label = passwordLabel.exec(secret)![0];
  const quote = label.endsWith('"') && secret.length > label.length && secret.endsWith('"') ? '"' : '';
  return [...fields.slice(0, first), label + SECRET_MASK + quote, ...fields.slice(next)].join(',');
}

/** Masks the password in a line that contains a command with the network settings. */
export function maskEthernetLine(line: string): string {
  const [, before, keyword, after] = ethernetCommand.exec(line) ?? [];
  if (before === undefined) return line;
  const isInMessage = before.replace(frame, '').trim() !== '';
  const [command, message] = isInMessage ? splitBefore(restOfMessage, after) : [after, ''];
  const [fields, end] = frame.test(before) ? splitBefore(checksum, command) : [command, ''];
  const masked = maskFields(fields);
  return before + keyword + masked + (masked === fields ? end : '') + maskRefusalReason(message);
}

/** Returns the part of an incomplete line that cannot contain the password. */
export function withoutEthernetFields(line: string): string {
  const [, before, keyword] = ethernetCommand.exec(line) ?? [];
  return before === undefined ? line : before + keyword;
}
