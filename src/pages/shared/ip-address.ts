/** Four numbers of 0 to 99 or, in three digits, 100 to 255. */
const NUMBER = '(?:\\d{1,2}|1\\d\\d|2[0-4]\\d|25[0-5])';
const address = new RegExp(`^${NUMBER}(?:\\.${NUMBER}){3}$`);

export const isIpAddress = (text: unknown): boolean => address.test(String(text));

export const isPortNumber = (port: unknown): boolean => Number(port) >= 1 && Number(port) <= 65535;
