import { computed, type Ref } from 'vue';

export interface Profile {
  readonly configuration: { readonly coordinateSystem: string };
  readonly blankingDistance: number;
  readonly cellSize: number;
  readonly numberOfCells: number;
}

/** Stored sizes are no round numbers: the start of a cell must not fall into the one before. */
const ROUNDING = 1e-6;

function cellAt(depth: number, { blankingDistance, cellSize, numberOfCells }: Profile): number | undefined {
  const cell = Math.floor((depth - blankingDistance) / cellSize + ROUNDING);
  return cell >= 0 && cell < numberOfCells ? cell : undefined;
}

interface ProfileCellOptions {
  profile: () => Profile | null | undefined;
  /** The range that the dashboard beside the card points at, in m. */
  yPos: () => number | null | undefined;
  /** The user's own choice; null while the field is empty. */
  selectedCell: Ref<number | null>;
  selectedDepth: Ref<number | null>;
}

/** Which cell of a profile a card shows: beams are picked by cell, axes by depth. */
export function useProfileCell({ profile, yPos, selectedCell, selectedDepth }: ProfileCellOptions) {
  const isCellMode = computed(() =>
    ['Beam', 'Unknown'].includes(profile()?.configuration.coordinateSystem ?? ''),
  );
  const depth = computed(() => yPos() ?? selectedDepth.value);
  const cell = computed(() => {
    const current = profile();
    if (!current) return undefined;
    if (isCellMode.value && yPos() == null) return selectedCell.value ?? undefined;
    return depth.value == null ? undefined : cellAt(depth.value, current);
  });
  const cellTitle = computed(() => `Values in cell ${cell.value?.toFixed(0) ?? '--'}`);
  const depthTitle = computed(
    () => `Values at ${depth.value == null ? '--' : Number(depth.value.toFixed(1))} m`,
  );

  return {
    isCellMode,
    cell,
    cellTitle,
    title: computed(() => (isCellMode.value ? cellTitle.value : depthTitle.value)),
    /** The three beams' or axes' values in the cell; nothing where there is no cell. */
    valuesOf: (lists: readonly (readonly number[])[]) =>
      cell.value === undefined ? [] : lists.map((values) => values[cell.value!]),
  };
}
