import { beforeAll, expect, test, vi } from 'vitest';
import { addWorkMode } from './work-mode-fetch.js';

beforeAll(() => {
  vi.stubGlobal('localStorage', { getItem: () => 'true' });
});

test.each([
  ['/api/chat/stream', '{"messages":[]}', '{"messages":[],"workMode":true}'],
  ['http://localhost:8765/api/grok-chat', '{}', '{"workMode":true}'],
  ['/api/chat', '{"workMode":false}', '{"workMode":false}'],
  ['/api/chat', 'not json', 'not json'],
  ['/api/chat', '[1]', '[1]'],
  ['/api/settings', '{}', '{}'],
])('a request to %s with %s goes out as %s', (address, body, sent) => {
  expect(addWorkMode(address, { body })?.body).toBe(sent);
});
