import type { OutputFile } from '../../src/conversion';

/**
 * A file in memory. Its contents can be read after it has been closed. With `failAt`, the disk is full at that step.
 */
export function memoryOutput({ failAt }: { failAt?: 'write' | 'close' } = {}) {
  const parts: Buffer[] = [];
  let content: Buffer<ArrayBuffer> | undefined;
  const failIf = (moment: 'write' | 'close') => {
    if (failAt === moment) throw new DOMException('', 'QuotaExceededError');
  };
  const output: OutputFile = {
    createWritable: async () => ({
      async write(data) {
        failIf('write');
        parts.push(Buffer.from(data instanceof Blob ? await data.bytes() : data.slice()));
      },
      async close() {
        failIf('close');
        content = Buffer.concat(parts);
      },
      abort: async () => {},
    }),
  };
  return { output, written: () => content };
}
