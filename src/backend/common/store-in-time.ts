import { type Clock, systemClock } from '#base/clock/clock.js';
import { explainDiskFailure } from '#shared/application/disk-failure.js';
import { getAudience, runAs } from './privacy/audience.js';

const DISK_RETRY_MS = 60_000;

/**
 * Stores what nobody waits for, and never rejects. While the disk is full it tries again, so that what is said in that
 * time is remembered, too; the task may have stored a part of it before.
 */
export async function storeInTime(
  task: () => Promise<void>,
  { clock = systemClock, onFailure }: { clock?: Clock; onFailure: () => void },
): Promise<void> {
  try {
    await task();
  } catch (error) {
    onFailure();
    if (!(error instanceof Error && explainDiskFailure(error))) return;
    const audience = getAudience();
    clock.after(DISK_RETRY_MS, () => void runAs(audience, () => storeInTime(task, { clock, onFailure })));
  }
}
