import { Mutex } from 'async-mutex';
import { computed, shallowRef } from 'vue';
import { isCancelled } from '../../core';

interface TaskOptions {
  /** The work asks about the instrument's last command, so none comes between. */
  keepsLastCommand?: boolean;
}

/**
 * Does one piece of work after another, in the order in which they were asked for.
 * @param prepare comes before each piece, within its turn. Where it fails the work isn't done.
 */
export function createTaskQueue(prepare: () => Promise<void>) {
  const mutex = new Mutex();
  /** Under way or waiting. */
  const count = shallowRef(0);

  /** Work never asks for a turn within its own: it would wait for itself. */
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

  /** After all other work, also such as begins while this waits. */
  async function runWhenIdle<Result>(work: () => Promise<Result>): Promise<Result> {
    while (count.value > 0) await mutex.runExclusive(() => {});
    return runInQueue(work);
  }

  /** For work that nobody waits for, and that reports its own failures. */
  function queueTask(work: () => Promise<unknown>): void {
    runInQueue(work).catch((error: unknown) => {
      if (!isCancelled(error)) throw error;
    });
  }

  return { runInQueue, runWhenIdle, queueTask, isQueueBusy: computed(() => count.value > 0) };
}

export type TaskQueue = ReturnType<typeof createTaskQueue>;
