/*
 * Holds the envelope to bytes and signatures that phones already produce, then checks that changed
 * envelopes and archives with false or excessive sizes are refused, and that an answer keeps to
 * its limit. The tests share nothing but one fixed key, which makes the expected signatures
 * repeatable.
 */
import { expect, test } from 'vitest';
import { buildZip } from '#base/archives/build-test-zip.js';
import { createPayloads } from './down/payloads.js';
import { safeUnzip } from './sync-archive.js';
import { openEnvelope, pairingProof, sealEnvelope, signSyncRequest } from './sync-envelope.js';

const key = Buffer.alloc(32, 7);

// As phones write them. They stay in use for years, so these texts must never need a change.
test('what a phone seals and signs is understood', () => {
  const envelope = Buffer.from('S0JDUzEBAAECAwQFBgcICQoLtBvchrzpyiSwmz5qHyvcpmzojRU=', 'base64');
  // Only opening can be compared with a fixed text, as sealing draws a new IV each time.
  expect(openEnvelope(envelope, key).toString()).toBe('tide');
  expect(pairingProof('CODE1234', key)).toBe('ZT9gx2muephH3B8Q4MUU1S2OzWjsmhcvUIy1oP387oc=');
  const request = { url: '/api/sync/changes?galaxyWanted=1', bodyBuf: Buffer.alloc(0) };
  expect(signSyncRequest({ method: 'get', timestamp: '1700000000000', syncKey: key, ...request })).toBe(
    '3I3F518pn2LlAgSo+7lKlLiOZrcXSMlgTBbNVZyZwgQ=',
  );
});

test('an envelope opens whole and with its own key, or not at all', () => {
  const sealed = sealEnvelope(Buffer.alloc(0), key);
  expect(openEnvelope(sealed, key)).toHaveLength(0);
  expect(sealEnvelope(Buffer.alloc(0), key).equals(sealed)).toBe(false);
  expect(() => openEnvelope(sealed, Buffer.alloc(32))).toThrow();
  expect(() => openEnvelope(sealed, Buffer.alloc(31))).toThrow('Envelope key must be 32 bytes');
  // Sealed from nothing, this envelope is all header: 5 bytes of magic, 1 of algorithm, 12 of IV
  // and 16 of tag make 34, so 33 are one too few.
  expect(() => openEnvelope(sealed.subarray(0, 33), key)).toThrow('(too short)');
  // One byte is flipped in each part: the magic, the algorithm (0x01 becomes 0xfe), the first byte
  // of the IV and the last of the tag.
  for (const [place, message] of [
    [0, '(bad magic)'],
    [5, 'Unsupported envelope alg 0xfe'],
    [6, 'authenticate'],
    [33, 'authenticate'],
  ] as const) {
    const changed = Buffer.from(sealed);
    changed[place]! ^= 0xff;
    expect(() => openEnvelope(changed, key)).toThrow(message);
  }
});

test.each([
  ['Changeset entry exceeds size limit', [40]],
  ['Changeset exceeds total size limit', [30, 30, 30]],
])('%s', async (message, sizes) => {
  const parts = sizes.map((size, place) => ({
    name: `${place}.json`,
    claims: { uncompressedSize: size * 2 ** 20 },
  }));
  await expect(safeUnzip(buildZip(parts))).rejects.toThrow(message);
});

test('a file that unpacks to more than it claims is refused', async () => {
  // A claim of 10 bytes passes both size limits, so the lie can only come out while the entry is
  // read.
  const part = { name: 'a.json', content: Buffer.alloc(5_000_000), claims: { uncompressedSize: 10 } };
  await expect(safeUnzip(buildZip([part]))).rejects.toThrow('Damaged archive entry');
});

test('one answer holds what fits, and always the first thing that was asked for', async () => {
  const notes = createPayloads(1000);
  notes.add('huge', 'x'.repeat(5000));
  notes.add('small', 'x');
  expect(Object.keys(notes.bootstrap)).toEqual(['huge']);

  const chats = createPayloads(1000);
  const turns = Array.from({ length: 100 }, (_, place) => `Turn number ${place}`);
  await chats.addNewest('long', turns, (entries) => ({ entries }));
  const { entries } = chats.bootstrap.long as { entries: string[] };
  expect(entries.at(-1)).toBe('Turn number 99');
  expect(JSON.stringify({ entries }).length).toBeLessThanOrEqual(1000);
  // A turn takes 17 characters with quotes and comma, so at most 58 fit. More than 40 shows that
  // the room is used.
  expect(entries.length).toBeGreaterThan(40);
});
