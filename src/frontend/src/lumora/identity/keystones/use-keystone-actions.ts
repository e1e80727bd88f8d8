import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { showToast } from '#lib/window/toast.js';
import type { LumoraKeystoneList, PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';

export type KeystoneActions = ReturnType<typeof useKeystoneActions>;

const TOLD_MS = 5000;

const APPROVED: Record<string, string | undefined> = {
  new: 'Approved. You can remove it again under “Approved Keystones”.',
  note: 'Approved. You can remove it again among her notes.',
};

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

  /** Brings a removed keystone back with its history, in the same way as out of a file. */
  const bringBack = (keystone: LumoraKeystoneList['approved'][number]) =>
    sendJson('POST', '/api/lumora/identity/import', {
      bundle: { format: 'lumora-identity-v3', lumoraKeystones: { approved: [keystone] } },
    }).finally(reload);

  return {
    async approve({ id, proposalType = 'new' }: PendingLumoraKeystone) {
      if (!(await change('The keystone was not approved', 'POST', id, '/approve'))) return;
      showToast(APPROVED[proposalType] ?? 'Approved. The change is made.', TOLD_MS, 'success');
    },
    async deny(id: string) {
      if (!(await change('The keystone was not denied', 'POST', id, '/deny'))) return;
      showToast('The proposal is declined. You find it under Revisions.', TOLD_MS);
    },
    /** Rejects with what went wrong. */
    correct: (id: string, content: string) =>
      sendJson('PUT', `/api/lumora/keystones/${encodeURIComponent(id)}`, { content }).then(reload),
    async remove(keystone: LumoraKeystoneList['approved'][number]) {
      if (!(await change('The keystone was not removed', 'DELETE', keystone.id))) return;
      offerUndo('The keystone is removed.', () => bringBack(keystone), {
        failure: 'The keystone could not be brought back',
      });
    },
    isBusy: isRunning,
  };
}
