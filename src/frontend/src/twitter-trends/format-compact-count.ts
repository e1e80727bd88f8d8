/** As short as counts are shown below a tweet: 999, 1.2k, 12k, 1.5M. */
export function formatCompactCount(count: number): string {
  if (count < 1000) return String(count);
  if (count < 10_000) return `${shorten(count / 1000)}k`;
  if (count < 1_000_000) return `${Math.floor(count / 1000)}k`;
  return `${shorten(count / 1_000_000)}M`;
}

function shorten(count: number): string {
  return count.toFixed(1).replace(/\.0$/, '');
}
