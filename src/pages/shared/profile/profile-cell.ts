import { computed, type Ref } from 'vue';
import { cellAt, defaultSeriesColors, seriesColorPalette, type BeamValueRow } from '../../../charts';
import { axisNames, beamNames, columnHeader, width5ch, row, type CardRow } from '../card/rows';

export interface Profile {
  readonly configuration: { readonly coordinateSystem: string };
  readonly blankingDistance: number;
  readonly cellSize: number;
  readonly numberOfCells: number;
}

/** Properties that a card gets from the dashboard beside it. */
export interface ProfileCellProps {
  /** Values to show in place of the cell's: velocity is the first row, amplitude the fourth, correlation the fifth. */
  xData?: readonly BeamValueRow[];
  /** The range of the dashboard's line, in m. */
  yPos?: number | null;
}

/**
 * Chooses the cell whose values the card of a profile shows: by its number for beams, by depth for axes. The user's
 * choice is null while the field is empty.
 */
export function useProfileCell(
  props: Readonly<ProfileCellProps>,
  profile: () => Profile | null | undefined,
  selectedCell: Readonly<Ref<number | null>>,
  selectedDepth: Readonly<Ref<number | null>>,
) {
  const coordinateSystem = computed(() => profile()?.configuration.coordinateSystem ?? '');
  const isCellMode = computed(() => ['Beam', 'Unknown'].includes(coordinateSystem.value));
  const velocityColors = computed(() =>
    coordinateSystem.value === 'Beam' ? seriesColorPalette : defaultSeriesColors,
  );
  const depth = computed(() => props.yPos ?? selectedDepth.value);
  const cell = computed(() => {
    const current = profile();
    if (!current) return undefined;
    if (isCellMode.value && props.yPos == null) return selectedCell.value ?? undefined;
    if (depth.value == null) return undefined;
    const { blankingDistance, cellSize, numberOfCells } = current;
    return cellAt(depth.value, { start: blankingDistance, cellSize, count: numberOfCells });
  });
  const beamHeader = computed(() =>
    columnHeader(beamNames, `Values in cell ${cell.value?.toFixed(0) ?? '--'}`, width5ch),
  );
  const axisHeader = computed(() => {
    const shown = depth.value == null ? '--' : Number(depth.value.toFixed(1));
    return columnHeader(axisNames, `Values at ${shown} m`, width5ch);
  });

  /** The row with the values of the three beams or axes from `xData[place]`; no row if there are none. */
  function valueRow(
    label: string,
    lists: readonly (readonly number[])[],
    { unit, place, colors }: { unit: string; place: number; colors: readonly string[] },
  ): CardRow[] {
    const inCell = cell.value === undefined ? [] : lists.map((values) => values[cell.value!]);
    const values = props.xData ? props.xData[place]?.values : inCell;
    const look = { ...width5ch, valueColors: props.yPos ? colors : undefined };
    return values?.length ? [row(label, values, { digits: 1, unit, ...look })] : [];
  }

  return {
    isCellMode,
    velocityColors,
    beamHeader,
    header: computed(() => (isCellMode.value ? beamHeader.value : axisHeader.value)),
    valueRow,
  };
}
