import { computed, ref, shallowRef, watch, type Ref } from 'vue';
import { createDebugConverter, type DebugConversionNotice } from '../../../app';

export interface DebugConversionRow {
  fileName: string;
  file: File;
  isDebug: boolean;
  /** Whether the conversion succeeded; undefined until it has ended. */
  convertStatus?: boolean;
  fileIndex: number;
  message?: DebugConversionNotice;
}

/** The table of the chosen files. Converts the debug recordings among them one after the other. */
export function createConversionRows(inputFiles: Ref<readonly File[]>, onReset: () => void) {
  const converter = createDebugConverter();
  const rows = shallowRef<readonly DebugConversionRow[]>([]);
  /** The index of the row that is being converted. */
  const current = ref<number>();
  const isAllDone = computed(() =>
    rows.value.every(({ isDebug, convertStatus }) => !isDebug || convertStatus !== undefined),
  );

  watch(
    inputFiles,
    (files) => {
      rows.value = files.map((file, fileIndex) => ({
        fileName: file.name,
        file,
        isDebug: file.name.endsWith('.debug.talvane'),
        fileIndex,
      }));
    },
    { immediate: true },
  );

  function change(fileIndex: number, changes: Partial<DebugConversionRow>): void {
    rows.value = rows.value.map((row) => (row.fileIndex === fileIndex ? { ...row, ...changes } : row));
  }

  watch(
    converter.message,
    (message) => {
      if (message && current.value !== undefined) change(current.value, { message });
    },
    { flush: 'sync' },
  );

  async function convert({ fileIndex, file, isDebug }: DebugConversionRow): Promise<void> {
    if (!isDebug || current.value !== undefined) return;
    current.value = fileIndex;
    const result = await converter.convertDebugTo199(file, inputFiles.value);
    current.value = undefined;
    if (result === 'cancel' || rows.value[fileIndex]?.file !== file) return; // other files were chosen
    change(fileIndex, { convertStatus: result === 'success' });
    if (rows.value.length === 1) onReset();
  }

  return { rows, current, isAllDone, convert, progress: converter.progress, message: converter.message };
}
