import { formatMoment } from '#lib/words/format-times.js';

/** When an answer was given. */
export function NodeTime({ timestamp }: { timestamp: string }) {
  return (
    <time dateTime={timestamp} className="shrink-0">
      {formatMoment(timestamp)}
    </time>
  );
}
