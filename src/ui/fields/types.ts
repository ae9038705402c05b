/** Two numbers, never ordered by a field: `start` may exceed `end`. */
export interface ValueInterval {
  start: number;
  end: number;
}
