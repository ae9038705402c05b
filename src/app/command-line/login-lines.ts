import { SECRET_MASK } from '../../core';

const prompt = /please enter password/i;
/** An instrument without a password takes the first line alone. */
const accepted = /(^|\n)OK\r?\n/;
/** Neither is longer than this. */
const ANSWER_LENGTH = 32;

type LoginLine = 'none' | 'username' | 'password';

/**
 * Tells the two lines that answer the instrument's password prompt from all others, whoever writes
 * them. The first is never empty, the second may be.
 */
export class LoginLines {
  #received = '';
  #awaited: LoginLine = 'none';
  readonly #typed = new Set<string>();

  /** Takes what the instrument sends, cut anywhere. */
  takeAnswer(text: string): void {
    this.#received = (this.#received + text).slice(-ANSWER_LENGTH - text.length);
    if (prompt.test(this.#received)) this.#await('username');
    else if (this.#awaited === 'password' && accepted.test(this.#received)) this.#await('none');
  }

  /** Puts asterisks in the place of login lines in what the application writes. */
  mask(text: string): string {
    return text.replace(/([^\r\n]*)(\r?\n|$)/g, (whole, line: string, end: string) =>
      whole !== '' && this.#takeLine(line) ? SECRET_MASK + end : whole,
    );
  }

  #takeLine(line: string): boolean {
    if (this.#awaited === 'none' || (this.#awaited === 'username' && line === '')) return false;
    this.#await(this.#awaited === 'username' ? 'password' : 'none');
    this.#typed.add(line);
    return line !== '';
  }

  /** Also before the line has come back as an echo. */
  isLogin(text: string): boolean {
    return this.#awaited !== 'none' || this.#typed.has(text);
  }

  reset(): void {
    this.#await('none');
    this.#typed.clear();
  }

  #await(line: LoginLine): void {
    this.#awaited = line;
    this.#received = ''; // what was said before answers nothing more
  }
}
