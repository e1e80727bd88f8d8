import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { createSaveSequencer } from '#lib/server/save-sequencer.js';
import { answers, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';

/**
 * Settings that a route takes in parts. A change shows at once and is sent after those before it; then the server's own
 * values are shown, so that no switch says "off" while the work behind it goes on.
 */
export function usePostedSettings<Settings extends object>(path: string) {
  const { data, error, reload } = useAnswer<Settings>(path);
  const [saves] = useState(createSaveSequencer);

  /** Gives whether it is stored. `body` is for routes that name a setting otherwise than they answer it. */
  async function change(changes: Partial<Settings>, body: object = changes): Promise<boolean> {
    // An answer that is on its way is older than the change.
    await answers.cancelQueries({ queryKey: [path] });
    setAnswer<Settings>(path, (known) => known && { ...known, ...changes });
    return saves.run(async (number) => {
      const isStored = await post(path, body);
      if (saves.isCurrent(number)) await reload();
      return isStored;
    });
  }

  return { settings: data, error, change };
}

/** Says so when the server has not taken it. */
export function post(path: string, body: object): Promise<boolean> {
  return attempt('This was not saved', () => sendJson('POST', path, body));
}
