import { Dark } from 'quasar';
import {
  computed,
  onBeforeUnmount,
  onMounted,
  shallowRef,
  useTemplateRef,
  watch,
  type ComputedRef,
} from 'vue';
import { pageChartTheme } from '../../components/themes/page-themes';
import type { ChartTheme } from '../../kit';

/** Options of a builder that `usePageChart` provides. */
export interface PageChartPlace {
  chartId: string;
  theme: ChartTheme;
  /** Pixels; 0 while the element is hidden. */
  width: number;
  height: number;
}

/** The functions that every chart of a builder, and the model viewer, has. */
interface PageChart {
  updateHandler?(changes: Partial<Omit<PageChartPlace, 'chartId'>>): unknown;
  onCanvasResize?(): void;
  dispose(): void;
}

function sizeOf({ clientWidth: width, clientHeight: height }: HTMLElement) {
  return { width, height };
}

/**
 * The chart that a page builds into its element `<div ref="qualityChart" />`:
 *
 *     const quality = usePageChart('qualityChart', (place) => createLineChart({ ...place, yTitle: 'FOM' }));
 *     quality.value?.updateData([1.2]);
 *
 * `build` is called as soon as the element exists, before the page's own `onMounted`, and again for each new element.
 *
 * The chart follows the theme and the size of its element, keeps its data, and is disposed with the element.
 */
export function usePageChart<Chart extends PageChart>(
  templateRef: string,
  build: (place: PageChartPlace) => Chart,
): ComputedRef<Chart | undefined> {
  const element = useTemplateRef<HTMLElement>(templateRef);
  const chart = shallowRef<Chart>();
  const theme = () => pageChartTheme(Dark.isActive);
  let resizes: ResizeObserver | undefined;

  function open(target: HTMLElement): void {
    target.id ||= `chart-${crypto.randomUUID()}`;
    let size = sizeOf(target);
    chart.value = build({ chartId: target.id, theme: theme(), ...size });
    resizes = new ResizeObserver(() => {
      const now = sizeOf(target);
      const isHidden = now.width === 0 || now.height === 0;
      if (isHidden || (now.width === size.width && now.height === size.height)) return;
      size = now;
      chart.value?.updateHandler?.(size);
      chart.value?.onCanvasResize?.();
    });
    resizes.observe(target);
  }

  function close(): void {
    resizes?.disconnect();
    chart.value?.dispose();
    chart.value = undefined;
  }

  function follow(target: HTMLElement | null): void {
    close();
    if (target) open(target);
  }

  onMounted(() => watch(element, follow, { immediate: true, flush: 'post' }));
  watch(theme, (now) => chart.value?.updateHandler?.({ theme: now }));
  onBeforeUnmount(close);
  // Read-only: if the template's `ref` has the same name as the chart's variable, Vue would overwrite the variable.
  return computed(() => chart.value);
}
