import { Mutex } from 'async-mutex';
import { computed, shallowRef } from 'vue';

/** Does one piece of work after another, in the order in which they were asked for. */
export function createTurns() {
  const mutex = new Mutex();
  /** Under way or waiting. */
  const count = shallowRef(0);

  /** Work never asks for a turn within its own: it would wait for itself. */
  async function takeTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    count.value += 1;
    try {
      return await mutex.runExclusive(work);
    } finally {
      count.value -= 1;
    }
  }

  /** After all other work, also such as begins while this waits. */
  async function takeLastTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    while (count.value > 0) await mutex.runExclusive(() => {});
    return takeTurn(work);
  }

  return { takeTurn, takeLastTurn, isTurnTaken: computed(() => count.value > 0) };
}

export type Turns = ReturnType<typeof createTurns>;
