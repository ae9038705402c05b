/** Returns how a notice names an instrument. A new instrument can have no serial number yet. */
export const nameOf = (serialNumber: number): string =>
  Number.isNaN(serialNumber) ? 'the instrument' : `SN ${serialNumber}`;
