/**
 * Does what several windows may want to do at once in one of them. Browsers have no locks for pages that come over the network
 * without encryption.
 */
export async function onlyHere(name: string, work: () => Promise<void>): Promise<void> {
  if (!navigator.locks) return work();
  await navigator.locks.request(name, { ifAvailable: true }, (lock) => (lock ? work() : undefined));
}
