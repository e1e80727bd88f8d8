import { createSaveSequencer, type SaveSequencer } from '../server/save-sequencer.js';

export type SaveQueue = ReturnType<typeof createSaveQueue>;

/**
 * Puts the requests for each document of a kind in turn: none is loaded before its last save has arrived. A slow save
 * holds up no other document.
 */
export function createSaveQueue() {
  const sequencers = new Map<string, SaveSequencer>();
  let lastAlone: Promise<unknown> = Promise.resolve();

  function run<T>(id: string, task: () => Promise<T>): Promise<T> {
    const sequencer = sequencers.get(id) ?? createSaveSequencer();
    sequencers.set(id, sequencer);
    const before = lastAlone;
    return sequencer.run(async () => {
      await before;
      return task();
    });
  }

  /** Runs what concerns several documents, such as renaming their folder, while no save is on its way. */
  function runAlone<T>(task: () => Promise<T>): Promise<T> {
    const others = Array.from(sequencers.values(), (sequencer) => sequencer.run(async () => {}));
    const result = Promise.all([lastAlone, ...others]).then(task);
    lastAlone = result.catch(() => {});
    return result;
  }

  return { run, runAlone };
}
