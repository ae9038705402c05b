/** The labels of the articles for each page, by the help index that it announces. */
const labelsOfPages: Readonly<Record<string, readonly string[]>> = {
  connection: ['introToKorvelTalvane', 'connectingToTalvane'],
  main: ['introToKorvelTalvane'],
  filePlayback: ['filePlayback'],
  charts: ['charts'],
  tables: ['tables'],
  sensors: ['sensors'],
  doppler: ['doppler'],
  ahrs: ['ahrs'],
  ins: ['ins'],
  onlineCalibration: ['onlineCalibration'],
  diagnostics: ['diagnostics'],
  fileDownload: ['fileDownload'],
  maintenance: ['maintenance'],
  offlineCalibration: ['offlineCalibration'],
  fileConversion: ['fileConversion'],
  support: ['support'],
};

const setupTabs: readonly string[] = ['communication', 'configuration', 'mission'];

export function helpLabelsForRoute(helpIndex: string, subIndex: string): readonly string[] {
  if (helpIndex === 'setup') return setupTabs.includes(subIndex) ? [subIndex] : [];
  return Object.hasOwn(labelsOfPages, helpIndex) ? labelsOfPages[helpIndex]! : [];
}
