import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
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

/** One approval at a time in the whole window: a second click could hit what has just moved under the pointer. */
let isApproving = false;

export function useKeystoneActions() {
  const { attempt, isRunning } = useAttempts();

  /** The lists are loaded again also after a refusal: then they have changed elsewhere. */
  const change = (
    action: keyof typeof FAILURES,
    body: { id: string } & Record<string, unknown>,
    onDone?: () => void,
  ) => {
    const work = () =>
      sendJson('POST', `/api/keystone2/${action}`, body).then(onDone).finally(reloadKeystones);
    return attempt(FAILURES[action], work, `${action} ${body.id}`);
  };

  return {
    isRunning: (action: keyof typeof FAILURES, { id }: Keystone) => isRunning(`${action} ${id}`),
    /** `other` tells what becomes of the keystone that it replaces, or may replace. */
    approve: async ({ id }: Keystone, other: { keepBoth?: true; isReplacing?: true } = {}) => {
      if (isApproving) return;
      isApproving = true;
      await change('approve', { id, scope: 'global', ...other }, () =>
        markOnboardingFlag(ONBOARDING_KEYS.KEYSTONE_REVIEWED),
      );
      isApproving = false;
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
