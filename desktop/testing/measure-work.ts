// The interface's tests use this too, and they have no types of Node.
declare const process: { cpuUsage(since?: object): { user: number; system: number } };

/**
 * How long something kept the processor at work, in milliseconds. On a busy machine the clock would count what others
 * do meanwhile.
 */
export async function measureWorkMs(work: () => unknown): Promise<number> {
  const before = process.cpuUsage();
  await work();
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}
