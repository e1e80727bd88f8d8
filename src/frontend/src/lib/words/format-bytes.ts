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
