/** Tells other windows that a turn runs in this graph. A window that ends, however it ends, tells it no more. */
export function announceTurn(graphId: string, turn: Promise<void>): void {
  // Browsers have no locks for pages that come over the network without encryption.
  navigator.locks?.request(lockName(graphId), { mode: 'shared' }, () => turn).catch(() => {});
}

export async function isTurnRunning(graphId: string): Promise<boolean> {
  const locks = await navigator.locks?.query().catch(() => null);
  return (locks?.held ?? []).some(({ name }) => name === lockName(graphId));
}

function lockName(graphId: string): string {
  return `kestrelbay-turn-${graphId}`;
}
