/** The nearest number within both limits. Where they contradict each other, the lower one holds. */
export function clamp(value: number, lowest: number, highest: number): number {
  return Math.max(lowest, Math.min(highest, value));
}
