/*
 * Runs a real local server and client to check that interim 102 answers reach the caller before
 * the work's own result does.
 */
import { once } from 'node:events';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, expect, test } from 'vitest';
import { keepCallerWaiting } from './keep-caller-waiting.js';

const server = createServer();
await once(server.listen(0, '127.0.0.1'), 'listening');
afterAll(() => server.close());

test('the caller of long work hears that it goes on, and then its outcome', async () => {
  let finish = (_outcome: string) => {};
  const work = new Promise<string>((resolve) => {
    finish = resolve;
  });
  server.once('request', async (_req, res) => res.end(await keepCallerWaiting(res, work, 1)));
  const asked = request({ port: (server.address() as AddressInfo).port, agent: false }).end();
  const [word] = await once(asked, 'information');
  expect(word.statusCode).toBe(102);
  // The work stays open until the first interim word has arrived, which proves that the 102 came
  // before the outcome and not with it.
  finish('Saved');
  const [answer] = await once(asked, 'response');
  expect([answer.statusCode, await text(answer)]).toEqual([200, 'Saved']);
});
