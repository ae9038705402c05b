import { maskRefusalReason } from './refusal-reason';
import { SECRET_MASK } from './secret-mask';

/** A command with the network settings, in whatever stands before and behind it. The limits hold no secret. */
const ethernetCommand = /^(.*?)([GS]ETETH(?!LIM))(.*)$/i;

const either = (value: string) => `(?:"${value}"|${value})`;
/** Shown as they are: the other parameters, names without a value, and what is masked already. */
const harmlessFields = [
  String.raw`IPMETHOD\s*=\s*${either('(?:DHCP|STATIC)?')}`,
  String.raw`DHCP\s*=\s*${either('(?:ON|OFF)?')}`, // another family's, in its data files
  String.raw`(?:IP|NETMASK|GATEWAY)\s*=\s*${either(String.raw`(?:\d{1,3}(?:\.\d{1,3}){0,3})?`)}`,
  String.raw`(?:PASSWORD\s*=\s*)?${either(String.raw`(?:\*{8})?`)}`,
  'IPMETHOD|IP|NETMASK|GATEWAY|PASSWORD',
];
const harmlessField = new RegExp(String.raw`^\s*(?:${harmlessFields.join('|')})\s*$`, 'i');
const passwordLabel = /^\s*(?:PASSWORD\s*=\s*)?"?/i;

const frame = /\$PKRV,.*$/i;
/** It tells of every byte before it, so it goes with whatever is masked. */
export const checksum = /\*[0-9A-F]{2}\s*$/i;
/** How the application's own messages go on after a command. */
const restOfMessage = / failed(?: with .*)?$/;

function splitBefore(end: RegExp, text: string): [text: string, end: string] {
  const index = text.search(end);
  return index === -1 ? [text, ''] : [text.slice(0, index), text.slice(index)];
}

/**
 * Masks all that can't be read as another parameter: whoever mistypes the password's name has written the password.
 * It may hold commas itself, so everything from the first to the last such field is one.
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

/** Masks the password in a line that holds a command with the network settings. */
export function maskEthernetLine(line: string): string {
  const [, before, keyword, after] = ethernetCommand.exec(line) ?? [];
  if (before === undefined) return line;
  const isInMessage = before.replace(frame, '').trim() !== '';
  const [command, message] = isInMessage ? splitBefore(restOfMessage, after) : [after, ''];
  const [fields, end] = frame.test(before) ? splitBefore(checksum, command) : [command, ''];
  const masked = maskFields(fields);
  return before + keyword + masked + (masked === fields ? end : '') + maskRefusalReason(message);
}

/** What can be shown of a line before it is whole. */
export function withoutEthernetFields(line: string): string {
  const [, before, keyword] = ethernetCommand.exec(line) ?? [];
  return before === undefined ? line : before + keyword;
}
