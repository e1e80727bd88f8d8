/*
 * Streams a file from the hub, starting at a given byte. `receiveFrom` keeps the position and asks
 * `requestFrom` for one response after another until `size` is reached, pausing longer after each
 * failure in a row. `requestFrom` makes a single request and aborts it when nothing has come for
 * `MAX_SILENCE_MS`.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { systemClock } from '#base/clock/clock.js';
import { fetchFromHub, type HubFile } from './model-hub.js';

const MAX_SILENCE_MS = 60_000;
/** Before each new attempt. Bytes that come set them back to the first. */
const PAUSES_MS = [1000, 2000, 5000, 10_000, 20_000];

class HubRefusal extends Error {}

/** The bytes of a file from a place on, however often the connection breaks off. */
export async function* receiveFrom(
  remote: HubFile,
  start: number,
  signal: AbortSignal,
): AsyncGenerator<Uint8Array> {
  const { size } = remote;
  let at = start;
  let failures = 0;
  while (size === null || at < size) {
    try {
      for await (const chunk of requestFrom(remote, at, signal)) {
        yield chunk;
        at += chunk.length;
        failures = 0;
      }
      // Without a size, the end of the response is the only sign that the file is complete.
      if (size === null) return;
      if (at < size) throw new Error('The connection broke off.');
    } catch (error) {
      signal.throwIfAborted();
      const pauseMs = PAUSES_MS[failures];
      // A sixth failure in a row finds no pause and is final, as is any failure where the size is
      // unknown.
      if (pauseMs === undefined || size === null || error instanceof HubRefusal) throw error;
      failures += 1;
      await wait(pauseMs, undefined, { signal });
    }
  }
}

async function* requestFrom(remote: HubFile, at: number, signal: AbortSignal): AsyncGenerator<Uint8Array> {
  const silence = new AbortController();
  let cancelLimit = () => {};
  const expectWord = () => {
    cancelLimit();
    const giveUp = () => silence.abort(new Error('The hub sends nothing any more.'));
    cancelLimit = systemClock.after(MAX_SILENCE_MS, giveUp);
  };
  expectWord();
  try {
    const response = await fetchFromHub(remote.url, {
      headers: { 'accept-encoding': 'identity', ...(at > 0 && { range: `bytes=${at}-` }) },
      signal: AbortSignal.any([signal, silence.signal]),
    });
    const { ok, status, body } = response;
    if (!ok || !body) {
      const message = `The hub does not give out ${remote.fileName} (status ${status}).`;
      // A 404 ends the download at once, while 429 and 500 may be tried again.
      throw status < 500 && status !== 429 ? new HubRefusal(message) : new Error(message);
    }
    // Servers that cannot go on from a place send the whole file.
    let known = status === 206 ? 0 : at;
    // If byte 100 was asked for but the whole file comes in chunks of 60, the first is dropped,
    // leaving 40 to skip, and the second gives its last 20.
    for await (const chunk of body) {
      expectWord();
      if (chunk.length > known) yield chunk.subarray(known);
      known = Math.max(0, known - chunk.length);
    }
  } finally {
    cancelLimit();
  }
}
