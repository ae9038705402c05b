/** Makes time series of samples, in buffers that it uses again: they hold until the next call. */
export function createTimeSeriesMaker<Sample extends { ts: number }>() {
  let times = new Float64Array(0);
  let series: Float32Array[] = [];

  return (
    samples: readonly Sample[],
    seriesCount: number,
    valueOf: (sample: Sample, series: number) => number | undefined,
  ) => {
    const count = samples.length;
    if (count > times.length || series.length !== seriesCount) {
      times = new Float64Array(2 * count);
      series = Array.from({ length: seriesCount }, () => new Float32Array(2 * count));
    }
    samples.forEach((sample, index) => {
      times[index] = sample.ts;
      for (let one = 0; one < seriesCount; one++) series[one]![index] = valueOf(sample, one) ?? NaN;
    });
    return { ts: times.subarray(0, count), values: series.map((values) => values.subarray(0, count)) };
  };
}
