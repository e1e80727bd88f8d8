import type { Response } from 'express';
import { NDJSON_TYPE, toNdjsonLine } from '#shared/values/ndjson.js';

/** Begins an answer of one JSON object per line. Writing after the caller left does nothing. */
export function startNdjson(res: Response) {
  begin(res, NDJSON_TYPE);
  return createWriter(res, toNdjsonLine);
}

export function startServerSentEvents(res: Response) {
  begin(res, 'text/event-stream');
  const writer = createWriter(res, (event: unknown) => `data: ${JSON.stringify(event)}\n\n`);
  /** Keeps the connection open through idle times; readers pass comments over. */
  const comment = (text: string) => {
    if (writer.isOpen()) res.write(`: ${text}\n\n`);
  };
  return { ...writer, comment };
}

function begin(res: Response, type: string) {
  res.status(200);
  res.setHeader('Content-Type', type);
  res.setHeader('Cache-Control', 'no-cache');
  res.setHeader('X-Accel-Buffering', 'no');
  res.flushHeaders();
  // A caller who goes away is no failure of ours.
  res.on('error', () => {});
}

function createWriter(res: Response, format: (event: unknown) => string) {
  const isOpen = () => !res.writableEnded && !res.destroyed;
  const reader = new AbortController();
  res.on('close', () => {
    if (!res.writableFinished) reader.abort();
  });
  return {
    isOpen,
    /** Fires when the caller leaves before the end. */
    signal: reader.signal,
    write(event: unknown) {
      if (isOpen()) res.write(format(event));
    },
    end() {
      if (isOpen()) res.end();
    },
  };
}
