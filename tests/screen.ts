import { vi } from 'vitest';

/** The parts of a browser's window that the application's stores need, for tests without a DOM. */
export function stubScreen(): void {
  const screen = {
    document: {},
    innerWidth: 1200,
    matchMedia: () => new EventTarget(),
    addEventListener() {},
  };
  for (const [name, value] of Object.entries(screen)) vi.stubGlobal(name, value);
}
