/** Stands for a secret, whatever its length. */
export const secretMask = '********';

// A closing quote is one that no letter or digit follows: the instrument's texts know no escaping.
const quotedText = String.raw`(?:[^"\r\n]|"(?=[A-Za-z0-9]))+`;

const labelled = new RegExp(
  String.raw`(password[ \t]*=[ \t]*|"password"[ \t]*:[ \t]*)(?:(")${quotedText}|(?!\*{8})[^",\s][^,\r\n]*)`,
  'gi',
);

/** The whole reply to GETETH: method, address, netmask, gateway, password. */
const positionalEthernetReply = new RegExp(
  String.raw`^("?(?:DHCP|STATIC)"?(?:,[^,\r\n]*){3},")${quotedText}`,
  'gim',
);

/** A reply without labels tells only by the request which of its values is the password. */
function maskValueAskedFor(reply: string, request: string): string {
  const names = /GETETH((?:,\w+)+)/i.exec(request)?.[1]?.slice(1).toUpperCase().split(',') ?? [];
  const position = names.indexOf('PASSWORD');
  if (position === -1) return reply;
  const value = new RegExp(String.raw`^((?:[^$,\r\n][^,\r\n]*,){${position}}")${quotedText}`, 'gim');
  return reply.replace(value, `$1${secretMask}`);
}

/**
 * Puts asterisks in the place of the instrument's network password, wherever text of the command link
 * is shown or kept. `request` is the command that a reply belongs to.
 */
export function maskSecrets(text: string, request = ''): string {
  return maskValueAskedFor(text, request)
    .replace(labelled, (_whole, label: string, quote = '') => label + quote + secretMask)
    .replace(positionalEthernetReply, `$1${secretMask}`);
}

const longestLine = 2000;

/** The same for text that arrives in pieces, cut anywhere: one masker for each direction of a link. */
export class SecretMasker {
  /** The last command written, on the side that reads its reply. */
  request = '';
  #line = '';
  #shown = 0;

  mask(chunk: string): string {
    const text = this.#line + chunk;
    const masked = maskSecrets(text, this.request);
    // What was shown of an unfinished line never changes when more of it arrives, it only grows.
    const added = masked.slice(this.#shown);
    this.#line = text.slice(text.lastIndexOf('\n') + 1).slice(-longestLine);
    const maskedLine = maskSecrets(this.#line, this.request);
    this.#shown = this.#line === text ? Math.max(this.#shown, maskedLine.length) : maskedLine.length;
    return added;
  }
}
