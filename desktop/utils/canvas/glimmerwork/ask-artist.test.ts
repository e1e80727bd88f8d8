import { Router } from 'express';
import { expect, test } from 'vitest';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { startTestServer } from '../../../server/test-server.js';
import { startNdjson } from '../../system/http/streams.js';
import { askArtist } from './ask-artist.js';

const asked: string[] = [];
let events: ChatStreamEvent[] = [];
const router = Router().post(['/chat/stream', '/local-chat/stream'], (req, res) => {
  asked.push(`${req.path} ${req.body.toolMode}`);
  const stream = startNdjson(res);
  for (const event of events) stream.write(event);
  stream.end();
});
await startTestServer(router);

const artist = { id: 'local', label: 'a local model', provider: 'local' as const };
const ask = (preferred: string) =>
  askArtist(
    artist,
    { system: '', user: '' },
    {
      getOrchestratorModel: () => preferred,
      async writeText() {
        throw new Error('The assistant streams its answers');
      },
      debugLog() {},
    },
    new AbortController().signal,
  );

test('a commission for a model on this computer reaches none in the cloud', async () => {
  events = [
    { type: 'assistantText', text: '<svg' },
    { type: 'assistantText', text: '>' },
  ];
  expect(await ask('local:small.gguf')).toEqual({ text: '<svg>' });
  expect(await ask('claude-sonnet-5')).toEqual({ text: '<svg>' });
  expect(asked).toEqual(['/chat/stream none', '/local-chat/stream none']);
});

test('why a local model is silent is told, and never taken for its piece', async () => {
  events = [{ type: 'assistantText', text: 'Add a key', notice: true }];
  expect(await ask('')).toEqual({ error: 'Add a key' });
  events = [{ type: 'error', error: 'No memory left' }];
  expect(await ask('')).toEqual({ error: 'No memory left' });
});
