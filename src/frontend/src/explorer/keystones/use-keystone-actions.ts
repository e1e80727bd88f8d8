import { useState } from 'react';
import type { Keystone } from '../../../../shared/keystones.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../../home/onboarding/onboarding-flags.js';
import { sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { showToast } from '../../lib/toast.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { raise } from '../../lib/window-events.js';

export const KEYSTONES_PATH = '/api/keystone2/list';

export type KeystoneActions = ReturnType<typeof useKeystoneActions>;
type Busy = { id: string; action: 'approve' | 'confirm' | 'share' } | null;

/** One approval at a time in the whole window: a second click could hit what has just moved under the pointer. */
let isApproving = false;

export function useKeystoneActions() {
  const [busy, setBusy] = useState<Busy>(null);

  /** The lists are loaded again also after a refusal: then they have changed elsewhere. */
  async function change(running: Busy, path: string, body: object): Promise<void> {
    setBusy(running);
    try {
      await sendJson('POST', path, body);
      if (running?.action === 'approve') markOnboardingFlag(ONBOARDING_KEYS.KEYSTONE_REVIEWED);
    } catch (error) {
      showToast(errorMessage(error), 5000, 'error');
    }
    await reloadKeystones();
    setBusy(null);
  }

  return {
    busy,
    /** With `keepBoth`, the keystone that it was proposed in place of stays. */
    approve: async ({ id }: Keystone, keepBoth = false) => {
      if (isApproving) return;
      isApproving = true;
      const body = { id, scope: 'global', ...(keepBoth && { keepBoth }) };
      try {
        await change({ id, action: 'approve' }, '/api/keystone2/approve', body);
      } finally {
        isApproving = false;
      }
    },
    /** It is still true. */
    confirm: ({ id }: Keystone) => change({ id, action: 'confirm' }, '/api/keystone2/confirm', { id }),
    /** Programs that ask from outside are told of it, or no longer. The user's own conversations always are. */
    share: ({ id, content }: Keystone, isShared: boolean) =>
      change({ id, action: 'share' }, '/api/keystone2/edit', {
        id,
        content,
        sensitivity: isShared ? 'low' : 'high',
      }),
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
