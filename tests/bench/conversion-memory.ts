// Measures how much memory scans and conversions take. Each runs in its own process, whose maximum size is compared.
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { convert, defaultConversionConfig, scan, type OutputFormat } from '../../src/conversion';
import { ExportLevel } from '../../src/records';
import { countingOutput, inputFile, writeRecording } from '../conversion/recording';
import { report } from './report';

const megabyte = 1e6;

/**
 * The work of one process: scans and converts a list that contains the file `count` times. Returns the
 * maximum size of the process in MB.
 */
async function work(file: string, count: number, outputFormat: OutputFormat): Promise<number> {
  const files = Array.from({ length: count }, () => inputFile(file));
  const { sensorConfig } = await scan({ files });
  const isTable = outputFormat === 'CSV';
  const cfg = {
    ...defaultConversionConfig,
    outputFormat,
    level: isTable ? ExportLevel.basic : ExportLevel.all,
    validDatasetIds: isTable ? [130] : [],
  };
  if (count > 0) {
    await convert({ files, cfg, sensorConfig, output: countingOutput(), idsOfDifferentLength: [] });
  }
  return (process.resourceUsage().maxRSS * 1024) / megabyte;
}

function inOwnProcess(file: string, count: number, outputFormat: OutputFormat): number {
  const { stdout, status } = spawnSync(process.execPath, [process.argv[1], file, `${count}`, outputFormat], {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  if (status !== 0) throw new Error(`${outputFormat} of ${count} files failed`);
  return Number(stdout);
}

function compare(): void {
  const folder = mkdtempSync(path.join(tmpdir(), 'conversion-'));
  try {
    const file = path.join(folder, 'dive.bin');
    writeRecording(file, 200 * megabyte);
    const growth = inOwnProcess(file, 25, 'CSV') - inOwnProcess(file, 1, 'CSV');
    report('scan and CSV of 5 GB, more than of 200 MB', growth, 'MB', { atMost: 50 });
    writeRecording(file, 350 * megabyte);
    const empty = inOwnProcess(file, 0, 'Zip');
    report('zip of 350 MB in full detail', inOwnProcess(file, 1, 'Zip') - empty, 'MB', { atMost: 5 * 350 });
    report('MATLAB of 350 MB in full detail', inOwnProcess(file, 1, 'Matlab') - empty, 'MB', {
      atMost: 5 * 350,
    });
  } finally {
    rmSync(folder, { recursive: true });
  }
}

const [file, count, outputFormat] = process.argv.slice(2);
if (file) console.log(await work(file, Number(count), outputFormat as OutputFormat));
else compare();
