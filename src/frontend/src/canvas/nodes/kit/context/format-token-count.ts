export function formatTokenCount(count: number): string {
  return count < 1000 ? String(count) : `${(Math.round(count / 100) / 10).toFixed(1)}k`;
}
