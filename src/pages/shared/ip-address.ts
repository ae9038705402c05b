import { readWholeNumber } from '../../core';

/** One of the address's four numbers: one or two digits, or 100 to 255. */
const NUMBER = '(?:\\d{1,2}|1\\d\\d|2[0-4]\\d|25[0-5])';
const address = new RegExp(`^${NUMBER}(?:\\.${NUMBER}){3}$`);

export const isIpAddress = (text: unknown): boolean => address.test(String(text));

export function isPortNumber(port: unknown): boolean {
  const number = readWholeNumber(String(port ?? '')) ?? 0;
  return number >= 1 && number <= 65535;
}
