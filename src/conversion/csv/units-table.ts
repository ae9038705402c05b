import type { ExportColumn } from '../../records';
import { quoted } from './field-format';

interface Line {
  readonly description: string;
  /** The labels of the records in which the column has this unit. */
  readonly kinds: Set<string>;
}

/**
 * Unit and description of every exported column. A name that several kinds of record use keeps what the first says of
 * it. Where its unit is another, a line of its own tells for which kinds.
 */
export class UnitsTable {
  /** By the column's name, and then by its unit. */
  readonly #lines = new Map<string, Map<string, Line>>();

  add(kind: string, columns: readonly ExportColumn[]): void {
    for (const { name, unit = '', description } of columns) {
      const units = this.#lines.get(name) ?? new Map<string, Line>();
      this.#lines.set(name, units);
      const line = units.get(unit) ?? {
        description: description.filter(Boolean).join(' '),
        kinds: new Set(),
      };
      units.set(unit, line);
      line.kinds.add(kind);
    }
  }

  get isEmpty(): boolean {
    return this.#lines.size === 0;
  }

  /** Always with commas, and without a line feed at the end. */
  get text(): string {
    const lines = [...this.#lines].flatMap(([name, units]) =>
      [...units].map(([unit, { description, kinds }], index) => {
        const restriction = index > 0 ? [`In ${[...kinds].join(', ')}:`] : [];
        return [name, unit, [...restriction, description].join(' ').trim()].map(field).join(',');
      }),
    );
    return ['Variable,Unit,Description', ...lines].join('\n');
  }
}

function field(text: string): string {
  return /[",\n]/.test(text) ? quoted(text) : text;
}
