const UNITS = ['KB', 'MB', 'GB'];

/** A size such as "1.5 KB", with at most so many digits after the point. Below 1 KB it is told in `smallestUnit`. */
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
