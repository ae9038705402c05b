import type { RecordCutter } from '../../records';
import type { InputFile } from '../messages';

/** Finds out in which of the files records begin, since they are read as if they were one. */
export class FileStarts {
  readonly #hasRecords: boolean[];
  #index = 0;
  /** Where the file at hand ends in all that is read. */
  #end: number;

  constructor(private readonly files: readonly InputFile[]) {
    this.#hasRecords = files.map(() => false);
    this.#end = files[0]?.size ?? 0;
  }

  /** The records come in the order of their positions. */
  add({ position }: RecordCutter): void {
    while (position >= this.#end && this.#index + 1 < this.files.length) {
      this.#end += this.files[++this.#index].size;
    }
    this.#hasRecords[this.#index] = true;
  }

  /**
   * Whether the record that was added last is cut by the end of its file, as that of a stopped recording often is.
   * What goes on in the next file is sound.
   */
  isCut({ position, start, end, isWhole, isIntact }: RecordCutter): boolean {
    return !isWhole || (!isIntact && position + end - start > this.#end);
  }

  /** By their places. */
  withoutRecords(): number[] {
    return [...this.files.keys()].filter((index) => !this.#hasRecords[index]);
  }
}
