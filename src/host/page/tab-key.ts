import { replacePage } from './text-page';

const storageName = 'talvaneBridgeKey';

/** The key that gives a page in a browser tab access to the bridge. The host checks the key in `TabAccess`. */
export const tabKey = {
  /**
   * Returns the stored key and the key in the address. Removes the key from the address, where others could
   * see it.
   */
  take(): string {
    const address = new URL(location.href);
    const brought = address.searchParams.get('key');
    address.searchParams.delete('key');
    if (brought) history.replaceState(history.state, '', address);
    return [localStorage.getItem(storageName), brought].filter(Boolean).join(' ');
  },

  keep(key: string): void {
    localStorage.setItem(storageName, key);
  },

  showRefusal(): void {
    replacePage(
      'Access denied',
      'Open the complete address that the application displayed when it was last started. ' +
        'The address works in one browser only. To use another browser, start the application again.',
    );
  },
};

export type TabKey = typeof tabKey;
