const UNITS = ['KB', 'MB', 'GB'];

/** As "1.5 KB", with as many digits after the point as are wanted at most; below 1 KB in the unit that is named. */
export function formatBytes(bytes: number, digits: number, smallestUnit: string): string {
  let size = bytes;
  let unit = smallestUnit;
  for (const larger of UNITS) {
    if (size < 1024) break;
    size /= 1024;
    unit = larger;
  }
  return `${Number(size.toFixed(digits))} ${unit}`;
}

/** As "512 B" or "1.0 KB": always one digit after the point, so that a column of sizes lines up. */
export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const step = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length);
  return `${(bytes / 1024 ** step).toFixed(1)} ${UNITS[step - 1]}`;
}
