import { useI18n } from 'vue-i18n';

const english = {
  btn: {
    cancel: 'Cancel',
    configuration: 'Configuration',
    datasetUnits: 'Dataset Units',
    largeDatasetWarning:
      'Resource limits exceeded. To proceed, select CSV output for one data type at a time, or reduce the selected data range.',
    largeUnitsFileWarning:
      'Resource limits exceeded. To proceed, untick "Units file", or reduce the selected data range.',
    start: 'Start Export',
  },
  components: {
    endTime: 'End Time',
    exportRangeOnly: 'Select range to export',
    fullRange: 'Full Range:',
    noPressureFound: 'No pressure data found',
    pressureData: 'Pressure Data',
    range: 'Range',
    selectAll: 'Select All',
    startTime: 'Start Time',
    tooltipExportRange:
      'Choose a portion of the data to export. By default, the selection is set above {threshold} of the maximum value.',
    viewAsTree: 'View as Tree',
  },
  config: {
    coordinateSystem: 'Velocity Coordinate System',
    coordinateSystemTip: 'Velocities will be transformed to the selected coordinate system',
    delimiter: 'Delimiter',
    exportLevel: 'Export Level',
    exportLevelTip: 'Defines how much of the data to export',
    outputFormat: 'Output Format',
  },
  header: {
    content: 'Content',
    dataset: 'Dataset',
    exportConfig: 'Export Config',
    fileSelectorEmpty: 'Click or drag and drop your file(s) here',
    fileSelectorEmptySingleFile: 'Click or drag and drop your file here',
    fileSelectorInitiated: 'Input File',
    loadingCanceled: 'Loading was canceled. To load the files, choose them again.',
    filesMergedTip: 'Files will be merged in output',
    subtitle: 'Valid Korvel files normally end with',
    title: 'File Conversion',
  },
  options: {
    coordBeam: 'Beam',
    coordENU: 'East North Up',
    coordOriginal: 'Keep Original',
    coordSDU: 'Speed Direction Up',
    coordXYZ: 'X Y Z',
    delComma: 'Comma',
    delSemicolon: 'Semicolon',
    delTab: 'Tab',
    levelBasic: 'Basic',
    levelFull: 'Full',
  },
  status: {
    canceled: 'Canceled',
    converting: 'Converting Data',
    done: 'Done',
    failed: 'Operation Failed',
    loading: 'Loading File(s)',
    saving: 'Saving',
  },
};

/** The other languages are not translated yet. */
export const converterMessages = { en: english, es: english, ja: english, pt: english, zh: english };

/** The translator of the converter's texts. */
export const useConverterTexts = () => useI18n({ useScope: 'local', messages: converterMessages });
