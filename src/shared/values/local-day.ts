/** The day that people at this machine call it, such as 2026-05-01. In UTC it may be another. */
export function localDay(time: Date | number | string): string {
  const date = new Date(time);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
