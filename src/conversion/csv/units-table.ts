import type { ExportColumn } from '../../records';
import { csvQuote } from './field-format';

interface Line {
  readonly description: string;
  /** The labels of the records in which the column has this unit. */
  readonly kinds: Set<string>;
}

/**
 * Units and descriptions of all exported columns. If records of several types have a column of the same name, the
 * first type determines the description. Every further unit has its own line, which lists the types with this unit.
 */
export class UnitsTable {
  /** Lines by column name and then by unit. */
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

  /** Separated by commas, whatever the delimiter of the other files. The last line has no line feed. */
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
  return /[",\n]/.test(text) ? csvQuote(text) : text;
}
