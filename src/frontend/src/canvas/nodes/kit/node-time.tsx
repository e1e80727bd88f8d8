const TIME_FORMAT = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/** When an answer was given. */
export function NodeTime({ timestamp }: { timestamp: string }) {
  const time = new Date(timestamp);
  // Imported graphs may hold times that no clock has shown.
  const isReadable = !Number.isNaN(time.getTime());
  return (
    <time dateTime={timestamp} className="shrink-0">
      {isReadable ? TIME_FORMAT.format(time) : timestamp}
    </time>
  );
}
