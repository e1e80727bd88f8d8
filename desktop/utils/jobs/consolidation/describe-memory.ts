/** What the process uses, for the log of work that goes through all memories. */
export function describeMemory(): string {
  const { rss, heapUsed } = process.memoryUsage();
  return `rss=${toMegabytes(rss)}MB heapUsed=${toMegabytes(heapUsed)}MB`;
}

const toMegabytes = (bytes: number) => Math.round(bytes / 1_000_000);
