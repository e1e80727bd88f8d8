import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { createAttempts, useAttempts } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { raise } from '#lib/window/window-events.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../../home/onboarding/onboarding-flags.js';

export const KEYSTONES_PATH = '/api/keystone2/list';

export type KeystoneActions = ReturnType<typeof useKeystoneActions>;

const FAILURES = {
  approve: 'The keystone was not approved',
  confirm: 'The keystone was not confirmed',
  edit: 'The keystone was not changed',
};

const approvals = createAttempts();

/** The lists are loaded again also after a refusal: then they have changed elsewhere. */
async function send(action: keyof typeof FAILURES, body: { id: string }): Promise<void> {
  await sendJson('POST', `/api/keystone2/${action}`, body).finally(reloadKeystones);
}

export function useKeystoneActions() {
  const { attempt, isRunning } = useAttempts();
  const isApproving = approvals.useIsRunning();
  const change = (action: 'confirm' | 'edit', body: { id: string; sensitivity?: string }) =>
    attempt(FAILURES[action], () => send(action, body), `${action} ${body.id}`);

  return {
    /** Whether this one is being approved; without one, whether any is. */
    isApproving: (keystone?: Keystone) => isApproving(keystone?.id),
    isConfirming: ({ id }: Keystone) => isRunning(`confirm ${id}`),
    /**
     * One at a time in the whole window: a second click could hit what has just moved under the pointer. `other` tells what
     * becomes of the keystone that it replaces, or may replace.
     */
    async approve({ id }: Keystone, other: { keepBoth?: true; isReplacing?: true } = {}): Promise<void> {
      if (isApproving()) return;
      const body = { id, scope: 'global', ...other };
      if (await approvals.attempt(FAILURES.approve, () => send('approve', body), id))
        markOnboardingFlag(ONBOARDING_KEYS.KEYSTONE_REVIEWED);
    },
    /** The user has been asked, and the keystone is still true. */
    confirm: ({ id }: Keystone) => change('confirm', { id }),
    /** Programs that ask from outside are told of it, or no longer. The user's own conversations always are. */
    share: ({ id }: Keystone, isShared: boolean) =>
      change('edit', { id, sensitivity: isShared ? 'low' : 'high' }),
    deny: ({ id, content }: Keystone) =>
      confirm({
        title: 'Deny this keystone?',
        message: `“${content}”\nIt will not be proposed again for a while.`,
        confirmLabel: 'Deny',
        work: async () => {
          await sendJson('POST', '/api/keystone2/deny', { id });
          markOnboardingFlag(ONBOARDING_KEYS.KEYSTONE_REVIEWED);
          await reloadKeystones();
        },
      }),
    remove: ({ id, content }: Keystone) =>
      confirm({
        title: 'Delete this keystone?',
        message: `“${content}”\nConversations will no longer be told of it.`,
        confirmLabel: 'Delete',
        isDestructive: true,
        work: async () => {
          await sendJson('POST', '/api/keystone2/deleteApproved', { id });
          await reloadKeystones();
        },
      }),
  };
}

/** Shows the new lists everywhere. */
export async function reloadKeystones(): Promise<void> {
  await reloadAnswers(KEYSTONES_PATH);
  raise('kestrelbay:keystone-updated');
}
