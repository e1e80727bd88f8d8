/*
 * Feeds readNdjson a stream of one-byte chunks and compares the events it yields.
 */
import { expect, test } from 'vitest';
import { readNdjson } from './ndjson.js';

test('events arrive whole, however the bytes are cut', async () => {
  // The two bytes of ü arrive in separate chunks; the blank and the damaged line yield nothing.
  const bytes = new TextEncoder().encode('{"text":"Grüße"}\n\n{"text":"cut off\n{"text":"end"}');
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      for (const byte of bytes) controller.enqueue(new Uint8Array([byte]));
      controller.close();
    },
  });
  const events: unknown[] = [];
  for await (const event of readNdjson(body)) events.push(event);
  expect(events).toEqual([{ text: 'Grüße' }, { text: 'end' }]);
});
