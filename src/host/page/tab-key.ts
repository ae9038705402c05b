import { replacePage } from './text-page';

const storageName = 'talvaneBridgeKey';

/** What a browser's tab shows the host to get onto the bridge: see the host's `TabAccess`. */
export const tabKey = {
  /** The key that is kept here, and the one that the address brought. Nobody sees that there any more. */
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
