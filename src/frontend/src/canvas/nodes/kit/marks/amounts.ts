import { formatBytes } from '#lib/words/format-bytes.js';

/** As "1.5 KB". */
export function formatFileSize(bytes: number): string {
  return formatBytes(bytes, 2, 'Bytes');
}

/** The time since a start, as "42s" or "1m 5s". */
export function formatElapsed(startedAt: string | number): string {
  const seconds = Math.floor((Date.now() - new Date(startedAt).getTime()) / 1000);
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
}
