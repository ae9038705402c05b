import { withoutEthernetFields } from './ethernet-line';
import { lineMaskFor, maskSecrets, type LineMask } from './mask-secrets';
import { maskRefusalReason } from './refusal-reason';

const refusal = /^(?:\$PKRV,)?ERROR(?:\*[0-9A-F]{2})?\r?$/im;
const setsEthernet = /\bSETETH(?!LIM)/i;
const asksForReason = /\bGETERROR/i;

/** So much is kept of an unfinished line. */
const MAX_LINE_LENGTH = 2000;

/** Masks text that arrives in pieces, cut anywhere: one masker for each direction of a link. */
export class SecretMasker {
  #maskLine: LineMask | undefined;
  #request = '';
  /** The reply to GETERROR is about this command. */
  #refusedRequest = '';
  #line = '';
  /** How much of the unfinished line was given out. */
  #shown = 0;

  /** The last command written, on the side that reads its reply. */
  set request(request: string) {
    this.#request = request;
    const isReasonSecret = asksForReason.test(request) && setsEthernet.test(this.#refusedRequest);
    this.#maskLine = isReasonSecret ? maskRefusalReason : lineMaskFor(request);
  }

  /** A line that may hold a secret isn't shown before it is whole. */
  mask(chunk: string): string {
    const text = this.#line + chunk;
    const end = text.lastIndexOf('\n') + 1;
    const unfinished = text.slice(end);
    if (refusal.test(text.slice(0, end))) this.#refusedRequest = this.#request;
    const masked = this.#maskLine
      ? text.slice(0, end).replace(/[^\r\n]+/g, this.#maskLine)
      : maskSecrets(text.slice(0, end) + withoutEthernetFields(unfinished));
    const added = masked.slice(this.#shown);
    this.#keep(unfinished, end > 0 ? 0 : this.#shown);
    return added;
  }

  #keep(line: string, shown: number): void {
    const visible = withoutEthernetFields(line);
    const isHeldBack = visible !== line;
    this.#line = isHeldBack ? line.slice(0, MAX_LINE_LENGTH) : line.slice(-MAX_LINE_LENGTH);
    if (this.#maskLine) this.#shown = shown;
    else {
      // What was shown of an unfinished line never changes when more of it arrives, it only grows.
      const length = maskSecrets(isHeldBack ? visible : this.#line).length;
      this.#shown = this.#line === line ? Math.max(shown, length) : length;
    }
  }
}
