import { formatDate, maskSecrets } from '../../../core';

/** Whether every byte is printable ASCII, a line end or NUL. */
export function isScriptText(bytes: Uint8Array): boolean {
  return bytes.every((byte) => (byte >= 32 && byte <= 126) || byte === 10 || byte === 13 || byte === 0);
}

export interface ExportFacts {
  instrumentName: string;
  /** Has six digits. */
  serialNumber: string;
  firmwareVersion?: string;
  softwareVersion: string;
  exportTime: Date;
}

/** Removes the password, which must not be in a file. The instrument then keeps its current password. */
function withoutPassword(line: string): string {
  return maskSecrets(line).replace(/,\s*(?:PASSWORD\s*=\s*)?("?)(\*{8})?\1(?=,|$)/i, '');
}

/** Creates a script from command lines, with comments about the instrument from which they come. */
export function formatConfigExport(lines: readonly string[], facts: ExportFacts): string {
  return [
    '# Korvel Talvane configuration export',
    `# Instrument: ${facts.instrumentName} SN${facts.serialNumber}`,
    `# Firmware: ${facts.firmwareVersion || 'unknown'}`,
    `# Software: ${facts.softwareVersion}`,
    `# Exported: ${facts.exportTime.toISOString()}`,
    '#',
    ...lines.map((line) => (/^SETETH\b/i.test(line) ? withoutPassword(line) : line)),
    '',
  ].join('\r\n');
}

export function configExportFileName(instrumentName: string, exportTime: Date): string {
  return `${instrumentName}_${formatDate(exportTime, 'compact', false)}.cfg`;
}
