export type ChartScale = {
  /** Round values that the axis names; the first and the last are its ends. */
  ticks: number[];
  /** How far up a value stands, from 0 to 1. */
  place: (value: number) => number;
};

const STEPS = [1, 2, 5, 10];
/** About so many make an axis. */
const STEP_COUNT = 4;

/** An axis that holds all values and 0. */
export function createChartScale(values: number[]): ChartScale {
  const lowest = Math.min(0, ...values);
  const highest = Math.max(0, ...values);
  const wanted = (highest - lowest || 1) / STEP_COUNT;
  const power = 10 ** Math.floor(Math.log10(wanted));
  const step = power * STEPS.find((step) => step * power >= wanted * 0.999)!;
  const first = Math.floor(lowest / step);
  const last = Math.max(first + 1, Math.ceil(highest / step));
  const ticks = Array.from({ length: last - first + 1 }, (_, index) => {
    // Without the rounding there would be a tick at 0.30000000000000004.
    return Number(((first + index) * step).toPrecision(12));
  });
  return { ticks, place: (value) => (value / step - first) / (last - first) };
}
