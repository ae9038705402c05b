import { vi } from 'vitest';

/** What the application's stores want of a browser's window, for tests that need no DOM. */
export function stubScreen(): void {
  const screen = {
    document: {},
    innerWidth: 1200,
    matchMedia: () => new EventTarget(),
    addEventListener() {},
  };
  for (const [name, value] of Object.entries(screen)) vi.stubGlobal(name, value);
}
