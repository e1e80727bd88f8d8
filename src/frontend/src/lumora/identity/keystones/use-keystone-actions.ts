import { sendJson } from '../../../lib/api.js';
import { useAttempts } from '../../../lib/use-attempts.js';

export type KeystoneActions = ReturnType<typeof useKeystoneActions>;

/** A keystone that is being changed is busy: a second click must not hit what has taken its place. */
export function useKeystoneActions(reload: () => Promise<void>) {
  const { attempt, isRunning } = useAttempts();

  const change = (failure: string, method: 'POST' | 'DELETE', id: string, step = '') =>
    attempt(
      failure,
      // Also after a refusal: then the list has changed elsewhere.
      () => sendJson(method, `/api/lumora/keystones/${encodeURIComponent(id)}${step}`).finally(reload),
      id,
    );

  return {
    approve: (id: string) => change('The keystone was not approved', 'POST', id, '/approve'),
    deny: (id: string) => change('The keystone was not denied', 'POST', id, '/deny'),
    remove: (id: string) => change('The keystone was not removed', 'DELETE', id),
    isBusy: isRunning,
  };
}
