/*
 * Checks statusLine as a whole string, one table row for each situation. The mocked stores read
 * their content from a shared object, which the test fills from the row before it calls
 * statusLine. The rows cover a missing instrument, old and new firmware, unknown versions and the
 * different kinds of link.
 */
import { expect, test, vi } from 'vitest';
import { statusLine } from './status-line';

/**
 * The name '---' is what statusLine takes as the sign that no instrument is known.
 */
const nobody = { instrumentName: '---', serialNumberString6: '000000' };
const talvane = {
  id: { instrumentName: 'Talvane1000', serialNumberString6: '300042' },
  fwVersion: { fwString: '5.0.0', fwBuildVersion: 7, fwDvlVersion: 12, fwDvlMinorVersion: 3 },
  hwVersion: { boardDigitalRevision: 'C', boardAnalogRevision: 'B', boardIMUVariant: 2 },
};

/**
 * Hoisted, because vi.mock calls are moved above the other statements of the file.
 */
const stores = vi.hoisted(() => ({ app: {}, instrument: {}, connection: {} }));
vi.mock('../../../core', () => ({ appSettings: { makerNotice: '© Maker' } }));
vi.mock('../../../app', () => ({
  // The row's values are spread last, so the first row can turn isDesktopShell off and get '(w)'.
  useAppStore: () => ({ swVersion: '2.12.1', isDesktopShell: true, ...stores.app }),
}));
vi.mock('../../../device', () => ({
  useInstrumentStore: () => stores.instrument,
  useConnectionStore: () => stores.connection,
  // Firmware 5.0.0 alone has the IMU variant here, so the 4.2.2 row expects 'HW(D/A) C/B' without
  // the 2.
  getFirmwareSupport: (version: { fwString?: string }) => ({
    supportsBoardImuVariant: version?.fwString === '5.0.0',
  }),
}));

const link = (type: string, connectOptions: object) => ({
  isConnected: true,
  activeConnection: { type, connectOptions },
});
const network = link('NETWORK', { host: '10.0.0.2' });

// The first column is both the title of the test and the expected line without the notice at its
// end.
test.each<[string, object, object, object]>([
  ['Device info not available | Not connected | SW 2.12.1(w)', { isDesktopShell: false }, { id: nobody }, {}],
  [
    'AD | Talvane1000 | SN 300042 | FW 5.0.0-7/12_3 | HW(D/A/IMU) C/B/2 | 10.0.0.2 | SW 2.12.1(e)',
    { showAdvanced: true, showDeveloper: true },
    talvane,
    network,
  ],
  [
    'Talvane1000 | SN 300042 | FW 4.2.2-7/12_3 | HW(D/A) C/B | unknown 115200 bps | SW 2.12.1(e)',
    {},
    { ...talvane, fwVersion: { ...talvane.fwVersion, fwString: '4.2.2' } },
    link('UART', { portName: '', baudRate: 115200 }),
  ],
  [
    'Talvane1000 | SN 300042 | 10.0.0.2 | SW 2.12.1(e)', // measuring before it was connected, and being read
    {},
    { id: talvane.id, fwVersion: null, hwVersion: {} },
    network,
  ],
  [
    'Device info not available | File dive.talvane | SW 2.12.1(e)',
    {},
    { id: nobody },
    link('FILE', { filePath: 'datafiles/dive.talvane' }),
  ],
  [
    'Connected on data connection | 10.0.0.2 | SW 2.12.1(e)',
    {},
    { id: nobody },
    { ...network, isDataConnection: true },
  ],
  [
    'Command line connection only | SW 2.12.1(e)',
    {},
    { id: nobody },
    { ...network, isCommandLineOnly: true },
  ],
])('%s', (line, app, instrument, connection) => {
  // Replaces all three parts, so nothing is left over from the previous row.
  Object.assign(stores, { app, instrument, connection });
  expect(statusLine()).toBe(`${line} | © Maker`);
});
