import type { ExportColumn } from '../../records';
import { quoted } from './field-format';

/** Unit and description of every exported column. A name that several kinds use keeps what the first says of it. */
export class UnitsTable {
  readonly #lines = new Map<string, string>();

  add(columns: readonly ExportColumn[]): void {
    for (const { name, unit = '', description } of columns) {
      if (this.#lines.has(name)) continue;
      this.#lines.set(name, [name, unit, description.filter(Boolean).join(' ')].map(field).join(','));
    }
  }

  get isEmpty(): boolean {
    return this.#lines.size === 0;
  }

  /** Always with commas, and without a line feed at the end. */
  get text(): string {
    return ['Variable,Unit,Description', ...this.#lines.values()].join('\n');
  }
}

function field(text: string): string {
  return /[",\n]/.test(text) ? quoted(text) : text;
}
