import { useEffect, useRef } from 'react';
import type { JobStreamEvent } from '../../../../shared/jobs.js';
import { isRecord } from '../../../../shared/unknown-values.js';
import { withPageKey } from '../../lib/page-key.js';

type JobStreamHandlers = {
  /** Before the job tells anew all that it has written. */
  onOpen: (id: string) => void;
  onEvent: (id: string, event: JobStreamEvent) => void;
  /** The connection is lost; nothing more will come. */
  onBreak: (id: string) => void;
};

/** Listens to these jobs for as long as they are named here. One that ends is not listened to any longer. */
export function useJobStreams(ids: readonly string[], handlers: JobStreamHandlers): void {
  const latest = useRef(handlers);
  useEffect(() => {
    latest.current = handlers;
  });

  const streams = useRef(new Map<string, EventSource>());
  const names = ids.join();
  useEffect(() => {
    const open = streams.current;
    const wanted = new Set(names.split(',').filter(Boolean));
    for (const [id, stream] of open) {
      if (wanted.has(id)) continue;
      stream.close();
      open.delete(id);
    }
    for (const id of wanted)
      if (!open.has(id))
        open.set(
          id,
          listen(id, () => latest.current),
        );
  }, [names]);

  useEffect(() => {
    const open = streams.current;
    return () => {
      for (const stream of open.values()) stream.close();
      open.clear();
    };
  }, []);
}

function listen(id: string, handlers: () => JobStreamHandlers): EventSource {
  const stream = new EventSource(withPageKey(`/api/jobs/${encodeURIComponent(id)}/stream`));
  handlers().onOpen(id);
  stream.onmessage = ({ data }) => {
    const event = parse(data);
    if (!event) return;
    if (event.type === 'done') stream.close();
    handlers().onEvent(id, event);
  };
  stream.onerror = () => {
    // The browser would try again, and the job would tell all of its log once more.
    stream.close();
    handlers().onBreak(id);
  };
  return stream;
}

function parse(text: string): JobStreamEvent | null {
  try {
    const event: unknown = JSON.parse(text);
    // Only our own server writes on this stream.
    return isRecord(event) ? (event as JobStreamEvent) : null;
  } catch {
    return null;
  }
}
