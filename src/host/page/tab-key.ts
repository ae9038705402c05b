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

  /** Without the host there is nothing to do here, and only another address helps. */
  showRefusal(): void {
    window.stop();
    document.open();
    document.write(`<title>KorvelTalvane</title>
      <body style="font: 16px/1.5 system-ui; max-width: 36em; margin: 15vh auto; padding: 0 1em; color-scheme: light dark">
      <h1 style="font-size: 1.4em">This browser has no access</h1>
      <p>Open the whole address that the last start of the application printed. It lets in one browser only:
      for another one, start the application again.</p>`);
    document.close();
  },
};

export type TabKey = typeof tabKey;
