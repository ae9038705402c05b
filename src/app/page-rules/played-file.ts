import type { RecordClassName } from '../../device';
import { disabled, enabled, type PageContext, type PageDisabledStatus } from './own-rules';
import { pageRules, type PageDependencyRule } from './rules';

const drawnRecords: readonly (readonly [view: string, className: RecordClassName])[] = [
  ...Object.entries<PageDependencyRule[]>(pageRules).flatMap(([view, rules]) =>
    rules.flatMap(({ className }) => (className ? [[view, className] as const] : [])),
  ),
  ['ins', 'InsDataV2'],
];

/** What the views of a measurement show, each at least one of its kinds. */
const shownRecords = new Map<string, readonly RecordClassName[]>([
  ...drawnRecords.map(([view, className]) => [view, [className]] as const),
  ['charts', drawnRecords.map(([, className]) => className)],
  ['currentProfile', ['CurrentProfileData']],
  ['adcp', ['AdcpData']],
  ['spectrum', ['SpectrumDataV3']],
]);

/** What a file lacks comes from no setting of an instrument, and from no start. Nothing for a page of another kind. */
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
