/** How long ago a time was, or its date when that is a week or more; empty for what is no time. */
export function describeAge(time) {
  const minutes = Math.floor((Date.now() - Date.parse(time)) / 60_000);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d ago` : writeDay(new Date(time));
}

/** Such as 2026-05-01. In Greenwich, where times are noted, it may be another day. */
function writeDay(date) {
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}

/** As in "1 file" and "1,200 files". */
export function countOf(count, noun) {
  return `${count.toLocaleString()} ${noun}${count === 1 ? '' : 's'}`;
}

export function formatSize(bytes) {
  if (typeof bytes !== 'number') return '';
  const units = ['B', 'KB', 'MB', 'GB'];
  let value = bytes;
  let unit = 0;
  while (value >= 1024 && unit < units.length - 1) {
    value /= 1024;
    unit++;
  }
  return `${value.toFixed(value >= 10 || unit === 0 ? 0 : 1)} ${units[unit]}`;
}

export const formatDay = (time) => format(time, { dateStyle: 'medium' });

export const formatMoment = (time) =>
  format(time, { month: 'short', day: 'numeric', year: 'numeric', hour: '2-digit', minute: '2-digit' });

function format(time, style) {
  const date = new Date(time ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? 'unknown date' : date.toLocaleString('en-US', style);
}
