import type { RecordClassName } from '../../device';
import { disabled, enabled, type PageContext, type PageDisabledStatus } from './complex-rules';
import { pageRules, type PageDependencyRule } from './rules';

const drawnRecords: readonly (readonly [view: string, className: RecordClassName])[] = [
  ...Object.entries<PageDependencyRule[]>(pageRules).flatMap(([view, rules]) =>
    rules.flatMap(({ className }) => (className ? [[view, className] as const] : [])),
  ),
  ['ins', 'InsDataV2'],
];

/** The record classes of each view. A view needs at least one of its classes. */
const shownRecords = new Map<string, readonly RecordClassName[]>([
  ...drawnRecords.map(([view, className]) => [view, [className]] as const),
  ['charts', drawnRecords.map(([, className]) => className)],
  ['currentProfile', ['CurrentProfileData']],
  ['adcp', ['AdcpData']],
  ['spectrum', ['SpectrumDataV3']],
]);

/**
 * If a played file has no data for a page, neither changing settings nor starting the instrument helps. Returns undefined
 * for pages that show no measurements.
 */
export function statusOfPlayedFile(
  pageId: string,
  { instrument, isStreaming, hasRecords }: PageContext,
): PageDisabledStatus | undefined {
  const shown = shownRecords.get(pageId);
  if (!shown && pageId !== 'tables') return undefined;
  const isTabDisabled = false;
  if (shown ? shown.some(hasRecords) : instrument.isShowingData) return { ...enabled(), isTabDisabled };
  const lack = instrument.isShowingData ? 'no data of this type' : 'nothing that can be displayed';
  const message = isStreaming ? 'No data of this type yet.' : `The file contains ${lack}.`;
  return { ...disabled(message), isTabDisabled };
}
