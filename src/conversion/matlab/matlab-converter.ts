import type { Converter } from '../converter';
import { readSelected } from '../input/read-selected';
import { configStruct } from './config-struct';
import { writeMatFile } from './mat-file';
import { RecordStructs } from './record-structs';

/**
 * Writes a struct of series and a struct of units for each type of record, and a struct with the instrument's
 * configuration.
 */
export const matlabConverter: Converter = async (
  { files, cfg, sensorConfig },
  output,
  { signal, onProgress, onSaving },
) => {
  const structs = new RecordStructs(cfg, sensorConfig);
  await readSelected(files, cfg, (kind, id, idx) => structs.add(kind, id, idx), {
    signal,
    onChunk: onProgress,
  });
  onSaving();
  const config = configStruct(sensorConfig);
  await writeMatFile(output, [...structs.finish(), ...(config ? [config] : [])]);
};
