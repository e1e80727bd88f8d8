import type { DreamResult } from '#shared/memory/dream-cycle.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { DreamRun, DreamServices } from '../dream-run.js';
import { openRevisionDesk } from './audit-context.js';
import { checkExpiredKeystones } from './check-expired.js';
import { sweepContradictions } from './sweep-contradictions.js';

/**
 * Looks for keystones of the user that may no longer be true. It only files corrections with their evidence: the user
 * decides. Fails only when it is cancelled; answers undefined where it did not come to an end.
 */
export async function auditKeystones(
  run: DreamRun,
  services: DreamServices,
): Promise<DreamResult['keystoneAudit']> {
  const { log, options } = run;
  if (options.isDryRun) return undefined;
  if (services.settingsManager.getSettings().keystoneAudit === false) {
    log('Phase 6: Skipped (keystoneAudit disabled)');
    return undefined;
  }
  try {
    const desk = await openRevisionDesk(log, services);
    await sweepContradictions(run, desk, services);
    await run.checkpoint();
    const { checkinsDue, hasNewCheckins } = await checkExpiredKeystones(run, desk, services);
    const proposalsCreated = desk.countFiled();
    if (proposalsCreated > 0 || hasNewCheckins) {
      const parts = [
        ...(proposalsCreated > 0 ? [`${count(proposalsCreated, 'revision proposal')} to review`] : []),
        ...(checkinsDue > 0 ? [`${count(checkinsDue, 'keystone')} due for check-in`] : []),
      ];
      services.notificationStore.addNotification({
        type: 'keystone_audit',
        title: 'Keystone Audit',
        message: `${parts.join(' · ')} — open Keystones`,
        targetView: 'keystones',
      });
    }
    return { proposalsCreated, checkinsDue };
  } catch (error) {
    run.signal.throwIfAborted();
    log(`Phase 6 error (non-fatal): ${errorMessage(error)}`);
    return undefined;
  }
}

function count(number: number, name: string): string {
  return `${number} ${name}${number > 1 ? 's' : ''}`;
}
