/*
 * Makes `copy` global, so that a test can call it in the page. Each call runs one worker to its
 * end and turns the outcome into plain strings, whether it succeeds or fails.
 */
import { runInWorker } from '../../../src/core/workers';
import type { copyFile, CopyRequest } from './copy-file';

/**
 * Vite recognizes a worker by this literal form and bundles it, so the URL must stay inside the
 * call.
 */
const createCopyWorker = () =>
  new Worker(new URL('./copy-file.worker.ts', import.meta.url), { type: 'module' });
const createMissingWorker = () => new Worker('/missing.js', { type: 'module' });

/** Returns the result or error of the call, the events that the worker sent, and the final content of the file. */
async function copy(type: CopyRequest['type'] | 'missing'): Promise<string[]> {
  const folder = await navigator.storage.getDirectory();
  const output = await folder.getFileHandle(`copy ${type}`, { create: true });
  const file = new File(['some bytes'], 'input');
  const controller = new AbortController();
  // A set, because an endless copy may report "copying" many times before it stops.
  const events = new Set<string>();
  const createWorker = type === 'missing' ? createMissingWorker : createCopyWorker;
  // The missing worker never reads its request, so any valid type will do.
  const request = { type: type === 'missing' ? 'once' : type, data: { file, output } };
  const ending = await runInWorker<typeof copyFile>(createWorker, request, {
    signal: controller.signal,
    onMessage({ data }) {
      events.add(data);
      if (type === 'endlessly') controller.abort('Changed my mind');
    },
  }).then(
    (bytes) => new TextDecoder().decode(bytes),
    (error: Error) => `${error.name}: ${error.message}`,
  );
  return [ending, ...events, await (await output.getFile()).text()];
}

Object.assign(globalThis, { copy });
