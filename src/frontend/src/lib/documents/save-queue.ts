import { createSaveSequencer, type SaveSequencer } from '../server/save-sequencer.js';

export type SaveQueue = ReturnType<typeof createSaveQueue>;

/**
 * The requests of all documents of a kind: none is opened before its last save has arrived, and a slow save holds up no other
 * document.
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

  /** For what concerns several documents, such as a renamed folder: no save is on its way meanwhile. */
  function runAlone<T>(task: () => Promise<T>): Promise<T> {
    const others = Array.from(sequencers.values(), (sequencer) => sequencer.run(async () => {}));
    const result = Promise.all([lastAlone, ...others]).then(task);
    lastAlone = result.catch(() => {});
    return result;
  }

  return { run, runAlone };
}
