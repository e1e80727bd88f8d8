const UNITS = ['Bytes', 'KB', 'MB', 'GB'];

/** As "1.5 KB". */
export function formatFileSize(bytes: number): string {
  let size = bytes;
  let unit = 0;
  while (size >= 1024 && unit < UNITS.length - 1) {
    size /= 1024;
    unit++;
  }
  return `${Number(size.toFixed(2))} ${UNITS[unit]}`;
}

/** The time since a start, as "42s" or "1m 5s". */
export function formatElapsed(startedAt: string | number): string {
  const seconds = Math.floor((Date.now() - new Date(startedAt).getTime()) / 1000);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}
