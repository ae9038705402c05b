import type { OutputFormat } from '../../conversion/page-side';
import { pickFileToSave, type FileType } from '../../core';

const outputFileTypes: Record<OutputFormat, FileType & { extension: string }> = {
  CSV: {
    extension: '.csv',
    description: 'Comma-separated values',
    accept: { 'text/csv': ['.csv'] },
  },
  Matlab: {
    extension: '.mat',
    description: 'MAT-files',
    accept: { 'application/text-plain': ['.mat'] },
  },
  Zip: {
    extension: '.zip',
    description: 'ZIP files',
    accept: { 'application/zip': ['.zip'] },
  },
};

/** Nothing when the user closes the dialog. */
export function pickOutputFile(
  baseName: string,
  format: OutputFormat,
): Promise<FileSystemFileHandle | undefined> {
  const { extension, ...type } = outputFileTypes[format];
  return pickFileToSave(baseName + extension, type);
}

/** The name without its ending. */
export function baseNameOf(name: string): string {
  const end = name.lastIndexOf('.');
  return end === -1 ? name : name.slice(0, end);
}

export const lettersOnly = (text: string): string => text.replace(/[^a-z]/gi, '');
