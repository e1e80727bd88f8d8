/** How often each window has saved a graph, as far as a state of it knows. Who has saved last stands last. */
export type Saves = Record<string, number>;

/** Windows that have not saved for so long are closed, and are forgotten. */
export const KEPT_WINDOWS = 20;

/** Whether a state that knows of `saves` has nothing that is new to one that knows of `others`, and lacks something. */
export function isOutdated(saves: Saves, others: Saves): boolean {
  return isWithin(saves, others) && !isWithin(others, saves);
}

/** Whether one state knows of all saves that the other knows of. The oldest may have been forgotten there. */
export function isWithin(saves: Saves, others: Saves): boolean {
  const latest = Object.entries(saves).slice(-KEPT_WINDOWS / 2);
  return latest.every(([id, count]) => count <= (others[id] ?? 0));
}
