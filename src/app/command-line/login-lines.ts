import { secretMask } from '../../core';

const prompt = 'please enter password';

/**
 * Tells the two lines that answer the instrument's password prompt from all others, whoever writes
 * them. The first is never empty, the second may be.
 */
export class LoginLines {
  #received = '';
  #awaited: 'none' | 'username' | 'password' = 'none';
  readonly #typed = new Set<string>();

  /** Takes what the instrument sends, cut anywhere. */
  watchForPrompt(text: string): void {
    this.#received = (this.#received + text.toLowerCase()).slice(-prompt.length - text.length);
    if (!this.#received.includes(prompt)) return;
    this.#received = '';
    this.#awaited = 'username';
  }

  /** Puts asterisks in the place of login lines in what the application writes. */
  mask(text: string): string {
    return text.replace(/([^\r\n]*)(\r?\n|$)/g, (whole, line: string, end: string) =>
      whole !== '' && this.#takeLine(line) ? secretMask + end : whole,
    );
  }

  #takeLine(line: string): boolean {
    if (this.#awaited === 'none' || (this.#awaited === 'username' && line === '')) return false;
    this.#awaited = this.#awaited === 'username' ? 'password' : 'none';
    this.#typed.add(line);
    return line !== '';
  }

  /** Also before the line has come back as an echo. */
  isLogin(text: string): boolean {
    return this.#awaited !== 'none' || this.#typed.has(text);
  }

  reset(): void {
    this.#received = '';
    this.#awaited = 'none';
    this.#typed.clear();
  }
}
