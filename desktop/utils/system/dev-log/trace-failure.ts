import type { Request } from 'express';

/** Tells whoever can mend it what nobody had foreseen: in development, and where developer logs are wanted. */
export function traceFailure(error: unknown, { method, route, path }: Request, isDev: boolean): void {
  const place = `${method} ${route?.path ?? path}`;
  if (isDev) console.error(place, error);
  else if (process.env.KESTRELBAY_DEV_LOGS === 'true') {
    // Its message may quote what the user wrote, and this terminal may be kept in a file.
    const calls = error instanceof Error ? error.stack?.match(/^ +at .+:\d+:\d+\)?$/gm) : null;
    console.error([place, ...(calls ?? [])].join('\n'));
  }
}
