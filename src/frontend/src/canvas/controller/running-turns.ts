import { nameInProfile } from '#lib/window/window-profile.js';
import { wait } from '#lib/work/wait.js';

/** Tells other windows that a turn runs in this graph. A window that ends, however it ends, tells it no more. */
export function announceTurn(graphId: string, turn: Promise<void>): void {
  // Browsers have no locks for pages that come over the network without encryption.
  navigator.locks?.request(lockName(graphId), { mode: 'shared' }, () => turn).catch(() => {});
}

export async function isTurnRunning(graphId: string): Promise<boolean> {
  const locks = await navigator.locks?.query().catch(() => null);
  return (locks?.held ?? []).some(({ name }) => name === lockName(graphId));
}

const LOOK_EVERY_MS = 2500;
/** A window that is reloaded goes on with its turns; one that has ended them tells the others a moment later. */
const QUIET_LOOKS = 2;

/** Resolves when no window plays a turn in this graph any more. */
export async function untilTurnsRest(graphId: string): Promise<void> {
  for (let quietLooks = 0; quietLooks < QUIET_LOOKS; quietLooks++) {
    await wait(LOOK_EVERY_MS);
    if (await isTurnRunning(graphId)) quietLooks = -1;
  }
}

function lockName(graphId: string): string {
  return nameInProfile(`kestrelbay-turn-${graphId}`);
}
