/** In the short form of this system. */
export function formatDate(timestamp: string | undefined): string {
  const date = new Date(timestamp ?? '');
  return Number.isNaN(date.getTime()) ? 'Unknown' : date.toLocaleDateString();
}
