import type { ListedFile } from '../../../app';
import { clockNotSetText, formatBytes, formatDate } from '../../../core';

/** 2010-01-01 in seconds. Earlier times come from an instrument whose clock was not set. */
const EARLIEST_CLOCK_TIME = 1_262_304_000;

export const createdText = (start: number): string =>
  start < EARLIEST_CLOCK_TIME ? clockNotSetText() : formatDate(new Date(start * 1000));

export const sizeText = (size: number | undefined): string => (size ? formatBytes(size, 1) : '');

/** Describes the data that erasing the recorder deletes. */
export function describeLoss(files: readonly ListedFile[]): string {
  const sum = (sizes: (number | undefined)[]) => sizes.reduce<number>((total, size = 0) => total + size, 0);
  const sensorData = formatBytes(sum(files.map(({ size }) => size)), 1);
  const debugSize = sum(files.map((file) => file.debugSize));
  const debugData = debugSize > 0 ? ` and ${formatBytes(debugSize, 1)} of debug data` : '';
  const count = files.length === 1 ? 'the only file' : `all ${files.length} files`;
  return (
    `This will erase ${count} on the recorder: ${sensorData} of sensor data${debugData}. ` +
    'Data that is not downloaded will be lost.'
  );
}

/** Large numbers of bytes get more decimals, so that the progress stays visible. */
export function progressText(received: number): string {
  const decimals = String(received).length - 8;
  return formatBytes(received, decimals > 1 ? decimals : 1);
}
