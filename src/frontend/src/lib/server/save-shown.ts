import { useMemo } from 'react';
import { create } from 'zustand';
import { createSaveSequencer, type SaveSequencer } from './save-sequencer.js';
import { knownAnswer, reloadAnswers, setAnswer, useAnswer } from './use-answer.js';

/** Makes of an answer what it will be once the change is saved. */
type Change = <T extends object>(answer: T) => T;

/** What is on its way to the server, by the path whose answer it changes. */
const useUnsaved = create<Record<string, readonly Change[] | undefined>>(() => ({}));
const sequencers = new Map<string, SaveSequencer>();

/** As `useAnswer`, with all that `saveShown` has not saved yet. */
export function useShownAnswer<T extends object>(path: string) {
  const { data, ...answer } = useAnswer<T>(path);
  const unsaved = useUnsaved((all) => all[path]);
  return { ...answer, data: useMemo(() => withChanges(data, unsaved), [data, unsaved]) };
}

export function knownShownAnswer<T extends object>(path: string): T | null {
  return withChanges(knownAnswer<T>(path), useUnsaved.getState()[path]);
}

/**
 * Shows a change of an answer at once, and as long as it is being saved. No older answer that comes meanwhile hides it:
 * the user would press again, and the next change may be made on what is shown. `changed` holds the new fields, or makes
 * them from the answer. Rejects as `save` does.
 */
export async function saveShown<T extends object>(
  path: string,
  changed: Partial<T> | ((answer: T) => Partial<T>),
  save: () => Promise<unknown>,
): Promise<void> {
  const saves = sequencers.get(path) ?? createSaveSequencer();
  sequencers.set(path, saves);
  const change = ((answer: T) => ({
    ...answer,
    ...(typeof changed === 'function' ? changed(answer) : changed),
  })) as Change;
  const setUnsaved = (update: (unsaved: readonly Change[]) => readonly Change[]) =>
    useUnsaved.setState((all) => ({ [path]: update(all[path] ?? []) }));
  setUnsaved((unsaved) => [...unsaved, change]);
  try {
    await saves.run(save);
    setAnswer<T>(path, (known) => withChanges(known, [change]));
  } finally {
    setUnsaved((unsaved) => unsaved.filter((other) => other !== change));
    await reloadAnswers(path);
  }
}

function withChanges<T extends object>(answer: T | null, changes: readonly Change[] = []): T | null {
  return answer && changes.reduce((changed, change) => change(changed), answer);
}
