import type { OutputFormat } from '../../conversion/page-side';
import {
  discardFile,
  errorOfKind,
  errorText,
  isErrorOfKind,
  pickFileToSave,
  type FileType,
} from '../../core';

export const outputFileTypes: Record<OutputFormat, FileType & { extension: string }> = {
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

const plainName = ({ name }: { name: string }) => name.normalize().toLowerCase();

/**
 * Returns the input that may be the same file as the output. On some systems, "Dive.talvane" and "dive.talvane" are one file,
 * and systems encode an "é" differently.
 */
function findNamesake(output: FileSystemFileHandle, inputs: readonly File[]): File | undefined {
  return inputs.find((input) => plainName(input) === plainName(output));
}

type Condition = 'readable' | 'changed' | 'deleted';

/** The browser can no longer read a file that has changed since it was chosen. */
async function conditionOf(file: File): Promise<Condition> {
  try {
    const start = await file.slice(0, 1).arrayBuffer();
    return start.byteLength === Math.min(file.size, 1) ? 'readable' : 'changed';
  } catch (error) {
    return isErrorOfKind(error, 'NotFoundError') ? 'deleted' : 'changed';
  }
}

interface PickedOutput {
  output?: FileSystemFileHandle;
  /** The input that is replaced by the output. */
  replaced?: File;
  /** The picker has emptied `replaced`. */
  isEmptied?: boolean;
  /** An input that was deleted while the picker was open. */
  deleted?: File;
}

/**
 * Lets the user choose an output file, which can replace one of the inputs: an input with the same name, or an input that the
 * file picker has emptied, since a disk can have several names for one file.
 */
export async function pickBeside(
  inputs: readonly File[],
  pick: () => Promise<FileSystemFileHandle | undefined>,
): Promise<PickedOutput> {
  const before = await Promise.all(inputs.map(conditionOf));
  const output = await pick();
  if (!output) return {};
  const after = await Promise.all(inputs.map(conditionOf));
  const findNow = (condition: Condition) =>
    inputs.find((_input, index) => before[index] === 'readable' && after[index] === condition);
  const emptied = findNow('changed');
  return {
    output,
    replaced: emptied ?? findNamesake(output, inputs),
    isEmptied: emptied !== undefined,
    deleted: findNow('deleted'),
  };
}

/**
 * Lets the user choose the output file. Returns undefined if the user closes the dialog. The dialog empties the chosen file,
 * so it offers no recordings. If the user types the name of one of the inputs, this function fails.
 */
export async function pickOutputFile(
  suggestedName: string,
  type: FileType,
  inputs: readonly File[],
): Promise<FileSystemFileHandle | undefined> {
  const { output, isEmptied, deleted } = await pickBeside(inputs, () =>
    pickFileToSave(suggestedName, type, { excludeAcceptAllOption: true }),
  );
  if (isEmptied) {
    throw errorOfKind(
      'LostInput',
      'You chose the recording itself as the output file, so its contents have been deleted. ' +
        "Look for a copy: the recording may still be on the instrument's recorder.",
    );
  }
  if (output && deleted) {
    await discardOutput(output, inputs);
    throw errorOfKind(
      'LostInput',
      `"${deleted.name}" was deleted or moved while you chose the output file. Nothing was converted.`,
    );
  }
  return output;
}

/** Returns the text about a lost input file, or undefined for any other error. */
export function lostInputText(error: unknown): string | undefined {
  return isErrorOfKind(error, 'LostInput') ? errorText(error) : undefined;
}

/** Removes an incomplete output file, but never a file with the name of one of the inputs. */
export async function discardOutput(output: FileSystemFileHandle, inputs: readonly File[]): Promise<void> {
  if (!findNamesake(output, inputs)) await discardFile(output);
}

/** Returns the name without its ending. */
export function baseNameOf(name: string): string {
  const end = name.lastIndexOf('.');
  return end === -1 ? name : name.slice(0, end);
}

export const lettersOnly = (text: string): string => text.replace(/[^a-z]/gi, '');
