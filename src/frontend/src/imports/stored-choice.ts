import { getJson, sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';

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
      await attempt('This was not saved', async () => {
        const allowed = choose(readChosen(await getJson<Status>(statusPath)));
        await sendJson('POST', savePath, { allowed });
      });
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
