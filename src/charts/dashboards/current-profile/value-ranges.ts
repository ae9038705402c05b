/*
 * Turns the limits in the dashboard state into refs that charts can change without changing the
 * state. Each call creates its own refs, so zooming an axis doesn't affect color ranges from
 * another call.
 */
import { ref, watch, type Ref } from 'vue';
import type { ValueInterval } from '../../kit';
import type { CurrentProfileDashboardState } from './types';

/**
 * These names are also the prefixes of the state's limits and of the range keys below.
 */
const quantities = ['velocity', 'speed', 'direction', 'amplitude', 'correlation'] as const;
type ProfileQuantity = (typeof quantities)[number];

/** The value ranges of the five quantities. If any limit in the state changes, all ranges are reset to the state. */
export function createCurrentProfileRanges(state: Readonly<Ref<CurrentProfileDashboardState>>) {
  const boundsOf = (quantity: ProfileQuantity): ValueInterval => ({
    start: state.value[`${quantity}Min`],
    end: state.value[`${quantity}Max`],
  });
  const ranges = {
    velocityValueRange: ref(boundsOf('velocity')),
    speedValueRange: ref(boundsOf('speed')),
    directionValueRange: ref(boundsOf('direction')),
    amplitudeValueRange: ref(boundsOf('amplitude')),
    correlationValueRange: ref(boundsOf('correlation')),
  };

  function applyStateValueRanges(): void {
    for (const quantity of quantities) ranges[`${quantity}ValueRange`].value = boundsOf(quantity);
  }

  // Each limit has its own getter, because Vue compares the numbers: replacing the state without
  // changing a limit keeps zoomed ranges.
  watch(
    quantities.flatMap((quantity) => [() => boundsOf(quantity).start, () => boundsOf(quantity).end]),
    applyStateValueRanges,
  );
  return { ...ranges, applyStateValueRanges };
}
