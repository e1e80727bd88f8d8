/*
 * Feeds the reader a stream made by hand and compares the events that come out.
 */
import { expect, test } from 'vitest';
import { readServerSentEvents } from './server-sent-events.js';

test('events arrive whole, however the bytes are cut; comments and broken events are passed over', async () => {
  const bytes = new TextEncoder().encode(
    'data: {"text":"Grüße"}\n\n: heartbeat\n\ndata: {"te\n\ndata: {"text":"end"}\n\n',
  );
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      // Single bytes also split "ü" and "ß", which take two each, so the decoder must keep state
      // between reads.
      for (const byte of bytes) controller.enqueue(new Uint8Array([byte]));
      controller.close();
    },
  });
  const events: unknown[] = [];
  for await (const event of readServerSentEvents(body)) events.push(event);
  expect(events).toEqual([{ text: 'Grüße' }, { text: 'end' }]);
});
