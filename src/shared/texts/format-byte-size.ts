const UNITS = ['KB', 'MB', 'GB'];

/** As "512 B" or "1.0 KB": always one digit after the point, so that a column of sizes lines up. */
export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const step = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length);
  return `${(bytes / 1024 ** step).toFixed(1)} ${UNITS[step - 1]}`;
}
