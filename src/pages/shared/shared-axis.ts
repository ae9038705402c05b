/** Makes an axis anew only for other numbers than before, so that samples with the same one share the object. */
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
