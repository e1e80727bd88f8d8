import { errorMessage } from '../../../shared/unknown-values.js';
import { getJson, sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { reloadAnswers } from '../lib/use-answer.js';

type StoredChoice<Status> = {
  /** Tells what is chosen, among other things. */
  statusPath: string;
  readChosen: (status: Status) => readonly string[];
  savePath: string;
};

/** Changes what the user wants to have imported. Each change begins with the outcome of the last, which it would else undo. */
export function createStoredChoice<Status>({ statusPath, readChosen, savePath }: StoredChoice<Status>) {
  let lastSave = Promise.resolve();

  function change(choose: (chosen: readonly string[]) => string[]): Promise<void> {
    lastSave = lastSave.then(async () => {
      try {
        const allowed = choose(readChosen(await getJson<Status>(statusPath)));
        await sendJson('POST', savePath, { allowed });
      } catch (error) {
        showToast(errorMessage(error), 5000, 'error');
      }
      await reloadAnswers(statusPath);
    });
    return lastSave;
  }

  return {
    set: (entries: string[]) => change(() => entries),
    toggle: (entry: string, isChosen: boolean) =>
      change((chosen) => [...chosen.filter((other) => other !== entry), ...(isChosen ? [entry] : [])]),
  };
}
