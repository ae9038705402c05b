import { SECRET_MASK } from '../../core';

const prompt = /please enter password/i;
/** An instrument without a password accepts the login after the first line. */
const accepted = /(^|\n)OK\r?\n/;
/** Maximum length of these two answers. */
const ANSWER_LENGTH = 32;

type LoginLine = 'none' | 'username' | 'password';

/**
 * Recognizes the two lines that answer the instrument's password prompt, independent of the code that writes
 * them. The first line is never empty, but the second can be.
 */
export class LoginLines {
  #received = '';
  #awaited: LoginLine = 'none';
  readonly #typed = new Set<string>();

  /** Processes the instrument's data, in chunks of any size. */
  takeAnswer(text: string): void {
    this.#received = (this.#received + text).slice(-ANSWER_LENGTH - text.length);
    if (prompt.test(this.#received)) this.#await('username');
    else if (this.#awaited === 'password' && accepted.test(this.#received)) this.#await('none');
  }

  /** Replaces login lines in the application's data by asterisks. */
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

  /** Whether the text is a login line, even before the instrument has echoed it. */
  isLogin(text: string): boolean {
    return this.#awaited !== 'none' || this.#typed.has(text);
  }

  reset(): void {
    this.#await('none');
    this.#typed.clear();
  }

  #await(line: LoginLine): void {
    this.#awaited = line;
    this.#received = ''; // earlier data doesn't answer this line
  }
}
