import { withoutEthernetFields } from './ethernet-line';
import { lineMaskFor, maskSecrets, type LineMask } from './mask-secrets';
import { maskRefusalReason } from './refusal-reason';

const refusal = /^(?:\$PKRV,)?ERROR(?:\*[0-9A-F]{2})?\r?$/im;
const acceptance = /^(?:\$PKRV,)?OK(?:\*[0-9A-F]{2})?\r?$/im;
const setsEthernet = /\bSETETH(?!LIM)/i;
const asksForReason = /\bGETERROR/i;

/** Maximum length of an unfinished line that is kept. */
const MAX_LINE_LENGTH = 2000;

/** Masks text that arrives in pieces, which can end anywhere. Each direction of a connection needs its own masker. */
export class SecretMasker {
  #maskLine: LineMask | undefined;
  #request = '';
  #isAccepted = false;
  /** The reply to GETERROR is about this command. */
  #refusedRequest = '';
  #line = '';
  /** Number of masked characters of the unfinished line that have been returned. */
  #shown = 0;

  /** The last command that was sent. Set this on the masker for the replies. */
  set request(request: string) {
    // Its refusal can be missing, because a measurement's data has hidden it.
    if (setsEthernet.test(this.#request) && !this.#isAccepted) this.#refusedRequest = this.#request;
    this.#request = request;
    this.#isAccepted = false;
    const isReasonSecret = asksForReason.test(request) && setsEthernet.test(this.#refusedRequest);
    this.#maskLine = isReasonSecret ? maskRefusalReason : lineMaskFor(request);
  }

  /** Returns the next part of the masked text. A line that can contain a secret is held back until it is complete. */
  mask(chunk: string): string {
    const text = this.#line + chunk;
    const end = text.lastIndexOf('\n') + 1;
    const unfinished = text.slice(end);
    if (refusal.test(text.slice(0, end))) this.#refusedRequest = this.#request;
    this.#isAccepted ||= acceptance.test(text.slice(0, end));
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
      // The returned part of an unfinished line never changes when more of the line arrives.
      const length = maskSecrets(isHeldBack ? visible : this.#line).length;
      this.#shown = this.#line === line ? Math.max(shown, length) : length;
    }
  }
}
