import type { Converter } from '../converter';
import { readSelected } from '../input/read-selected';
import { configStruct } from './config-struct';
import { writeMatFile } from './mat-file';
import { RecordStructs } from './record-structs';

/** A struct of series for each kind of record, one of their units, and the instrument's configuration. */
export const writeMatlab: Converter = async (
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
