import type { Response } from 'express';
import { startServerSentEvents } from './streams.js';

/** Tells any number of readers how something goes on, each from when it came until it leaves. */
export function createEventListeners<Event>() {
  const streams = new Set<ReturnType<typeof startServerSentEvents>>();

  function add(res: Response, firstEvent?: Event | null): void {
    res.setHeader('Connection', 'keep-alive');
    const stream = startServerSentEvents(res);
    if (firstEvent) stream.write(firstEvent);
    streams.add(stream);
    res.on('close', () => streams.delete(stream));
  }

  function send(event: Event): void {
    for (const stream of streams) stream.write(event);
  }

  function endAll(): void {
    for (const stream of streams) stream.end();
    streams.clear();
  }

  return { add, send, endAll };
}
