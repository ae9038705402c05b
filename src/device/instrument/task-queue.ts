import { Mutex } from 'async-mutex';
import { computed, shallowRef } from 'vue';
import { isCancelled } from '../../core';

interface TaskOptions {
  /** Skips `prepare`: it sends a command, but this task needs the instrument's error for the previous command. */
  keepsLastCommand?: boolean;
}

/**
 * Runs tasks one after the other, in the order in which they were added.
 * @param prepare runs before each task, as a part of it. If it fails, the task doesn't run.
 */
export function createTaskQueue(prepare: () => Promise<unknown>) {
  const mutex = new Mutex();
  /** The number of running and waiting tasks. */
  const count = shallowRef(0);

  /** Must not be called within a task, which would then wait for itself. */
  async function runInQueue<Result>(
    work: () => Promise<Result>,
    { keepsLastCommand = false }: TaskOptions = {},
  ): Promise<Result> {
    count.value += 1;
    try {
      return await mutex.runExclusive(async () => {
        if (!keepsLastCommand) await prepare();
        return work();
      });
    } finally {
      count.value -= 1;
    }
  }

  /** Runs the work after all other tasks, including tasks that are added while it is waiting. */
  async function runWhenIdle<Result>(work: () => Promise<Result>): Promise<Result> {
    while (count.value > 0) await mutex.runExclusive(() => {});
    return runInQueue(work);
  }

  /** For tasks whose result is not needed, and that report their failures themselves. */
  function queueTask(work: () => Promise<unknown>): void {
    runInQueue(work).catch((error: unknown) => {
      if (!isCancelled(error)) throw error;
    });
  }

  return { runInQueue, runWhenIdle, queueTask, isQueueBusy: computed(() => count.value > 0) };
}

export type TaskQueue = ReturnType<typeof createTaskQueue>;
