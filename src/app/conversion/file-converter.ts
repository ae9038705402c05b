/*
 * Keeps the state of one scan and one conversion in a closure and passes changes on through the
 * callbacks. The usual order of calls is setFiles, loadFileMeta, setConfig with the chosen
 * datasets, then convert. loadFileMeta stores what the scan found, convert asks for an output file
 * and gives it to run, and run either completes that file or hands it to discardOutput. Choosing
 * files or starting a scan aborts an earlier scan, but not a conversion.
 */
import type { convert as convertRecordings, scan } from '../../conversion';
import {
  defaultConversionConfig,
  emptyFileMeta,
  type ConversionConfig,
  type DatasetSummary,
  type FileMeta,
  type OutputFormat,
} from '../../conversion/page-side';
import { explainFileError, isErrorOfKind } from '../../core';
import { runInWorker } from '../../core/workers';
import { trackUnfinishedFile } from '../../device';
import { trackConversion } from './running-conversions';
import { createConversionStatus, type StatusCallbacks } from './conversion-status';
import {
  baseNameOf,
  discardOutput,
  lettersOnly,
  outputFileTypes,
  pickOutputFile,
  lostInputText,
} from './output-file';

interface FileConverterCallbacks extends StatusCallbacks {
  /** Called with true when the files have been scanned and contain records. */
  onLoadedChange?(isLoaded: boolean): void;
  onReadyChange?(isReady: boolean): void;
  /** @param notice the text, or a shorter version of it */
  onErrorMessage?(title: string, text: string, notice: string): void;
  /** Called when a conversion has completed its file. */
  onConverted?(output: FileSystemFileHandle): void;
}

/**
 * Bundlers such as Vite only find a worker if the URL with its literal path is written inside new
 * Worker, so the path can't be a parameter of a shared function.
 */
const createScanWorker = () => new Worker(new URL('./scan.worker.ts', import.meta.url), { type: 'module' });
const createConvertWorker = () =>
  new Worker(new URL('./convert.worker.ts', import.meta.url), { type: 'module' });

/** Joins texts, as in "a, b and c". */
const list = new Intl.ListFormat('en-GB');
/** More names would fill the screen. */
const MAX_NAMES_IN_NOTICE = 5;

/** Records that can only be converted to MATLAB. */
const rawEchosounderIds = [35, 36];

/** Scans and converts recordings. Scan and conversion each have a worker of their own. */
export function createFileConverter(callbacks: FileConverterCallbacks = {}) {
  const status = createConversionStatus(callbacks);
  const show = (title: string, text: string, notice = text) =>
    callbacks.onErrorMessage?.(title, text, notice);
  let cfg: ConversionConfig = { ...defaultConversionConfig };
  let files: readonly File[] = [];
  // Stays after setFiles until the next successful scan. Only isLoaded tells whether it belongs to
  // the current files.
  let found = emptyFileMeta;
  let isLoaded = false;
  let scanning: AbortController | undefined;
  // Defined only while a conversion runs. convert and cancel rely on that, whereas scanning keeps
  // its controller after the end of a scan.
  let converting: AbortController | undefined;

  const isReady = () => files.length > 0 && isLoaded && cfg.validDatasetIds.length > 0;
  const updateReady = () => callbacks.onReadyChange?.(isReady());

  function setLoaded(value: boolean): void {
    isLoaded = value;
    callbacks.onLoadedChange?.(value);
    updateReady();
  }

  function setConfig(changes: Partial<ConversionConfig>): void {
    cfg = { ...cfg, ...changes };
    updateReady();
  }

  /** Also resets the time range, which was chosen for the previous files. */
  function setFiles(chosen: readonly File[]): void {
    scanning?.abort();
    files = chosen;
    cfg = { ...cfg, dateRange: [] };
    setLoaded(false);
  }

  async function loadFileMeta(): Promise<FileMeta> {
    if (files.length === 0) throw new Error('No file set');
    scanning?.abort();
    // Identifies this scan: scanning can point to a later one by the time the worker answers.
    const canceller = new AbortController();
    scanning = canceller;
    status.setState('scan', 'loading');
    try {
      const meta = await runInWorker<typeof scan>(
        createScanWorker,
        { files, ignoreDatasetIds: cfg.ignoreDatasetIds },
        {
          signal: canceller.signal,
          onProgress: (fraction) => status.setProgress('scan', fraction),
          tidyUpLimitMs: 0,
        },
      );
      canceller.signal.throwIfAborted(); // other files were chosen just before the end of the scan
      takeOver(meta);
      status.setState('scan', 'done');
      return meta;
    } catch (error) {
      if (scanning !== canceller) return emptyFileMeta; // other files are already being scanned
      if (!canceller.signal.aborted) {
        console.error('Error loading file:', error);
        show('Loading Failed', explainFileError(error) ?? 'The file could not be read.');
      }
      // If setFiles aborted the scan and no new one has started, this also counts as canceled.
      status.setState('scan', canceller.signal.aborted ? 'canceled' : 'failed');
      return emptyFileMeta;
    }
  }

  function takeOver(meta: FileMeta): void {
    // found, files and the loaded flag stay as they are, and loadFileMeta still ends with the
    // state done.
    if (meta.content.length === 0) {
      show('No Content', 'No valid data packages found in the file, please check the file.');
      return;
    }
    found = meta;
    // Has to come before the files are sorted, since filesWithoutRecords has indexes into the old
    // order. With files [a, b, c] and fileOrder [1, 0, 2], index 1 means b here, but a after the
    // next line.
    warnOfDefects(meta);
    files = meta.fileOrder.map((index) => files[index]);
    setLoaded(true);
  }

  function warnOfDefects({ content, filesWithoutRecords }: FileMeta): void {
    const invalid = content.reduce((sum, { nInvalid }) => sum + nInvalid, 0);
    const names = filesWithoutRecords.map((index) => files[index].name);
    if (invalid === 0 && names.length === 0) return;
    const skipped = `${invalid} invalid data packages found, these will be skipped during conversion.`;
    const describe = (empty: string) =>
      [invalid > 0 && skipped, names.length > 0 && `No data packages found in ${empty}.`]
        .filter(Boolean)
        .join(' ');
    const text = describe(list.format(names));
    // Five names are still listed in the notice, but six become "6 files". The full text has all
    // the names.
    const notice = names.length > MAX_NAMES_IN_NOTICE ? describe(`${names.length} files`) : text;
    show(invalid > 0 ? 'Invalid Data' : 'No Content', text, notice);
  }

  async function convert(): Promise<void> {
    if (files.length === 0) throw new Error('No file set');
    if (!isReady()) throw new Error('Not ready');
    if (converting) return;
    const outputFormat = outputFormatOf(cfg);
    // Checks the derived format, so Zip is refused as well as CSV. One raw dataset among others is
    // enough.
    if (outputFormat !== 'Matlab' && cfg.validDatasetIds.some((id) => rawEchosounderIds.includes(id))) {
      show('Unsupported Output Format', 'Raw Echosounder conversion only possible with Matlab.');
      return;
    }
    // Collected before the dialog opens, so new files or settings don't reach this request,
    // neither while the dialog is open nor during the conversion.
    const request = {
      files,
      cfg: { ...cfg, outputFormat },
      sensorConfig: found.sensorConfig,
      idsOfDifferentLength: found.content.filter((kind) => kind.differsInLength).map(({ value }) => value),
    };
    const output = await pickOutput(outputFormat);
    // output is undefined if the dialog was closed or pickOutput has already shown an error. run
    // sets converting while the arguments are evaluated, so the cancel that is passed on already
    // aborts this conversion instead of a scan.
    if (output) await trackConversion(cancel, run({ ...request, output }));
  }

  async function pickOutput(format: OutputFormat): Promise<FileSystemFileHandle | undefined> {
    const { extension, ...type } = outputFileTypes[format];
    const name = outputName(files[0].name, cfg.validDatasetIds, found.content) + extension;
    try {
      return await pickOutputFile(name, type, files);
    } catch (error) {
      console.error('Error getting output file:', error);
      showFailure(error);
      return undefined;
    }
  }

  async function run(
    request: Parameters<typeof convertRecordings>[0] & {
      files: readonly File[];
      output: FileSystemFileHandle;
    },
  ): Promise<void> {
    const { signal } = (converting = new AbortController());
    status.setState('conversion', 'converting');
    try {
      await trackUnfinishedFile(request.output, () =>
        runInWorker<typeof convertRecordings>(createConvertWorker, request, {
          signal,
          onProgress: (fraction) => status.setProgress('conversion', fraction),
          onMessage: ({ data }) => status.setState('conversion', data),
        }),
      );
      status.setState('conversion', 'done');
      callbacks.onConverted?.(request.output);
    } catch (error) {
      // converting stays set until the output has been dealt with, so a call of convert has no
      // effect before then.
      await discardOutput(request.output, request.files);
      if (signal.aborted) status.setState('conversion', 'canceled');
      else {
        console.error(error);
        showFailure(error);
      }
    } finally {
      converting = undefined;
    }
  }

  function showFailure(error: unknown): void {
    const text = 'There was an error during conversion, please contact support';
    const cause = explainFileError(error) ?? explainVelocityError(error);
    // The text about a lost input replaces the general one. Otherwise a known cause is appended,
    // and an unknown error leaves only the general sentence.
    show('Conversion Error', lostInputText(error) ?? (cause ? `${text}. ${cause}` : text));
    status.setState('conversion', 'failed');
  }

  /** Cancels the conversion or, if there is none, the scan. */
  const cancel = () => (converting ?? scanning)?.abort();

  // getCfg is a function because setConfig and setFiles replace the object: a plain property would
  // keep the first one.
  return { setConfig, getCfg: () => cfg, setFiles, cancel, loadFileMeta, convert };
}

function explainVelocityError(error: unknown): string | undefined {
  if (!(error instanceof Error) || !isErrorOfKind(error, 'VelocityError')) return undefined;
  return `The velocities can't be converted to the selected coordinate system: ${error.message}. Select "Keep Original" instead.`;
}

/** A plain CSV file can only contain one table. Several tables need a zip file. */
function outputFormatOf({ outputFormat, validDatasetIds, includeUnitsFile }: ConversionConfig): OutputFormat {
  // One dataset with the units file makes 2 tables, so CSV becomes Zip. Two datasets without it do
  // the same.
  const tables = validDatasetIds.length + (includeUnitsFile ? 1 : 0);
  return outputFormat === 'CSV' && tables > 1 ? 'Zip' : outputFormat;
}

function outputName(inputName: string, ids: readonly number[], content: readonly DatasetSummary[]): string {
  const baseName = baseNameOf(inputName);
  if (ids.length !== 1) return baseName;
  // An ID that the scan didn't find gives an empty label, so the name ends with the underscore.
  const label = content.find(({ value }) => value === ids[0])?.label ?? '';
  return `${baseName}_${lettersOnly(label)}`;
}
