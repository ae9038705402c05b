import type { RecordCutter } from '../../records';
import type { InputFile } from '../messages';

/** Finds the files in which records begin. All files are read as if they were one. */
export class FileStarts {
  readonly #hasRecords: boolean[];
  #index = 0;
  /** Position after the current file, counted from the beginning of the first file. */
  #end: number;

  constructor(private readonly files: readonly InputFile[]) {
    this.#hasRecords = files.map(() => false);
    this.#end = files[0]?.size ?? 0;
  }

  /** Records must be added in the order of their positions. */
  add({ position }: RecordCutter): void {
    while (position >= this.#end && this.#index + 1 < this.files.length) {
      this.#end += this.files[++this.#index].size;
    }
    this.#hasRecords[this.#index] = true;
  }

  /**
   * Whether the end of the file cuts off the record that was added last, as often happens when a recording is stopped.
   * A record that continues in the next file is intact.
   */
  isCut({ position, start, end, isWhole, isIntact }: RecordCutter): boolean {
    return !isWhole || (!isIntact && position + end - start > this.#end);
  }

  /** Returns the indexes of these files. */
  withoutRecords(): number[] {
    return [...this.files.keys()].filter((index) => !this.#hasRecords[index]);
  }
}
