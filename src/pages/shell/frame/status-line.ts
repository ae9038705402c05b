/*
 * Builds one line of text from the app, instrument and connection stores, with ' | ' between the
 * pieces. Each helper returns an empty string or a finished text, and statusLine drops the empty
 * ones so that no separator stands alone. The stores are read anew on each call, and nothing is
 * kept in between.
 */
import { useAppStore } from '../../../app';
import { appSettings } from '../../../core';
import {
  getFirmwareSupport,
  useConnectionStore,
  useInstrumentStore,
  type ConnectionDescriptor,
} from '../../../device';

/** Returns the status text at the bottom of the window. */
export function statusLine(): string {
  const { showAdvanced, showDeveloper, swVersion, isDesktopShell } = useAppStore();
  // Both flags give 'AD', one gives its letter, and none gives an empty text that is filtered out
  // below.
  const modes = `${showAdvanced ? 'A' : ''}${showDeveloper ? 'D' : ''}`;
  const pieces = [
    modes,
    instrumentText(),
    connectionText(),
    `SW ${swVersion}${isDesktopShell ? '(e)' : '(w)'}`,
    appSettings.makerNotice,
  ];
  return pieces.filter(Boolean).join(' | ');
}

function instrumentText(): string {
  const { id, fwVersion, hwVersion } = useInstrumentStore();
  const { isDataConnection, isCommandLineOnly, isConnected } = useConnectionStore();
  if (id.instrumentName === '---') {
    if (isDataConnection) return 'Connected on data connection';
    // Empty for a connected command line, because connectionText already says that there is
    // nothing else.
    return isCommandLineOnly && isConnected ? '' : 'Device info not available';
  }
  // Both versions can be null. The empty object then makes the fields undefined, and their pieces
  // are left out.
  const { fwString, fwBuildVersion, fwDvlVersion, fwDvlMinorVersion } = fwVersion ?? {};
  const { boardDigitalRevision, boardAnalogRevision, boardIMUVariant } = hwVersion ?? {};
  // Compared with undefined, so that build 0 still appears as '-0'. Build 7 of 5.0.0 with 12 and 3
  // gives 'FW 5.0.0-7/12_3'.
  const build = fwBuildVersion === undefined ? '' : `-${fwBuildVersion}`;
  const hasImuVariant = getFirmwareSupport(fwVersion).supportsBoardImuVariant;
  const boards = [boardDigitalRevision, boardAnalogRevision, ...(hasImuVariant ? [boardIMUVariant] : [])];
  return [
    id.instrumentName,
    `SN ${id.serialNumberString6}`,
    // The versions are unknown while an instrument is being read, and in the middle of a firmware upgrade.
    ...(fwString ? [`FW ${fwString}${build}/${fwDvlVersion}_${fwDvlMinorVersion}`] : []),
    ...(boardDigitalRevision ? [`HW(${hasImuVariant ? 'D/A/IMU' : 'D/A'}) ${boards.join('/')}`] : []),
  ].join(' | ');
}

function connectionText(): string {
  const { activeConnection, isCommandLineOnly } = useConnectionStore();
  if (!activeConnection) return 'Not connected';
  return isCommandLineOnly ? 'Command line connection only' : linkText(activeConnection);
}

function linkText({ type, connectOptions }: ConnectionDescriptor): string {
  // Shows the last part of the path: 'datafiles/dive.talvane' becomes 'dive.talvane'.
  if (type === 'FILE') return `File ${connectOptions.filePath.split('/').at(-1)}`;
  if (type === 'NETWORK') return connectOptions.host;
  // The port name can be empty, which gives 'unknown 115200 bps'.
  return `${connectOptions.portName || 'unknown'} ${connectOptions.baudRate} bps`;
}
