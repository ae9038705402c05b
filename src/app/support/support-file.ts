import { dataFiles, formatUtcDate, logger, pickFileToSave, writeFile } from '../../core';
import { runInWorker } from '../../core/workers';
import { useInstrumentStore, type Instrument } from '../../device';
import type { CommandLineEntry } from '../command-line/history';
import { collectInstrumentLogs } from './instrument-logs';
import type { packFiles, PackedFile } from './pack-files';
import type { SupportFileProgress } from './progress';
import { describeInstrument } from './settings-document';

interface SupportFileSource {
  /** An instrument that accepts commands. If it is null, only the application's own logs are collected. */
  instrument: Instrument | null;
  getHistory: () => readonly CommandLineEntry[];
}

const createPackWorker = () =>
  new Worker(new URL('./pack-files.worker.ts', import.meta.url), { type: 'module' });
/** The worker has nothing to clean up after a cancel. */
const pack = (files: PackedFile[]) => runInWorker<typeof packFiles>(createPackWorker, files);

function suggestName(instrument: Instrument | null): string {
  const time = formatUtcDate(new Date(), 'compact');
  if (!instrument) return `Diagnostics offline ${time}.zip`;
  const { instrumentName, serialNumber } = instrument.id;
  if (!serialNumber) throw new Error('Unknown instrument while determining destination for zip file');
  return `Diagnostics ${instrumentName} SN${String(serialNumber).padStart(6, '0')} ${time}.zip`;
}

const jsonFile = (name: string, value: unknown): PackedFile => ({
  name,
  content: new Blob([JSON.stringify(value)]),
});

async function collectFiles(
  { instrument, getHistory }: SupportFileSource,
  progress: SupportFileProgress,
  shortcomings: string[],
): Promise<PackedFile[]> {
  const files: PackedFile[] = [];
  if (instrument) {
    await useInstrumentStore().requireSameInstrument();
    files.push(...(await collectInstrumentLogs(instrument, progress, shortcomings)));
    files.push(jsonFile('InstrumentSettings.json', describeInstrument(instrument)));
    progress.instrumentConfig = 1;
  }
  const softwareLog = await logger?.exportLogs?.((fraction) => (progress.softwareLogs = fraction));
  files.push({ name: 'SoftwareLogs.json', content: softwareLog ?? new Blob(['[]']) });
  progress.softwareLogs = 1;
  files.push(jsonFile('CommandLog.json', getHistory())); // last, so that it also contains the commands that read the logs
  progress.commandLog = 1;
  return files;
}

/**
 * Saves the data for support in a zip file that the user chooses. Resolves when the file is closed, with one sentence for
 * each missing thing. Returns undefined if the user has chosen no file.
 */
export async function createSupportFile(
  source: SupportFileSource,
  progress: SupportFileProgress,
): Promise<string[] | undefined> {
  const handle = await pickFileToSave(suggestName(source.instrument), dataFiles('.zip'));
  if (!handle) return undefined;
  const shortcomings: string[] = [];
  await writeFile(handle, async (file) => {
    const files = await collectFiles(source, progress, shortcomings);
    await file.write(await pack(files));
  });
  return shortcomings;
}
