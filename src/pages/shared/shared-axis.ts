/** Creates a new axis only if the numbers have changed, so that all samples with the same axis share one object. */
export function createSharedAxis<Axis>(make: (count: number, start: number, step: number) => Axis) {
  let numbers = '';
  let axis: Axis;
  return (count: number, start: number, step: number): Axis => {
    const wanted = [count, start, step].join();
    if (wanted !== numbers) axis = make(count, start, step);
    numbers = wanted;
    return axis;
  };
}
