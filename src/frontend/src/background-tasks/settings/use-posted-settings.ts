import { sendJson } from '#lib/server/api.js';
import { saveShown, useShownAnswer } from '#lib/server/save-shown.js';
import { attempt } from '#lib/server/use-attempts.js';

const FAILURE = 'This was not saved';

/**
 * Settings that a route takes in parts. A change shows at once and is sent after those before it; then the server's own
 * values are shown, so that no switch says "off" while the work behind it goes on.
 */
export function usePostedSettings<Settings extends object>(path: string) {
  const { data, error } = useShownAnswer<Settings>(path);
  return {
    settings: data,
    error,
    /** Resolves to whether the change is stored. `body` is for routes that name a setting otherwise than they answer it. */
    change: (changes: Partial<Settings>, body: object = changes): Promise<boolean> =>
      attempt(FAILURE, () => saveShown<Settings>(path, changes, () => sendJson('POST', path, body))),
  };
}

/** Says so when the server has not taken it. */
export function post(path: string, body: object): Promise<boolean> {
  return attempt(FAILURE, () => sendJson('POST', path, body));
}
