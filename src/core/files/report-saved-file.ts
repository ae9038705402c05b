import { formatBytes } from '../helpers/format';
import { genericLog } from '../log/log';
import { LogMap } from '../log/log-map';

/**
 * Logs that long work has completed its file, and notifies the user. Returns the file's name and size, for example
 * "Dive 7.talvane (1.5 GB)".
 * @param content the beginning of the sentence, for example "The recording"
 * @param isShown whether the user sees the result anyway, so that no notice is needed
 */
export async function reportSavedFile(
  content: string,
  file: FileSystemFileHandle,
  isShown = false,
): Promise<string> {
  const size = await file.getFile().then(
    (saved) => ` (${formatBytes(saved.size, 1)})`,
    () => '', // another program may already have moved the file
  );
  void genericLog(`${content} was saved to ${file.name}${size}`, {
    level: 'INFO',
    code: LogMap.FILE_EXPORT_OK,
    notifyUser: !isShown,
  });
  return file.name + size;
}
