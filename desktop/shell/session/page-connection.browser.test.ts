/*
 * Tests the connection between a window's page and the shell with a real server and a real
 * browser. The server, the window and a topic with a replayable log are set up once, and the tests
 * share them in order. The first stops the server and starts it again under a followed topic, the
 * second connects by hand to overstep the limits, and the third sends a plain request that offers
 * an upgrade.
 */
import { once } from 'node:events';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { text } from 'node:stream/consumers';
import express from 'express';
import { afterAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PAGE_KEY } from '#shared/application/page-key.js';
import type { JobStreamEvent } from '#shared/jobs/jobs.js';
import { openWindow } from '../../testing/browser.js';
import { createHeadlessShell } from '../headless-shell.js';

const shell = createHeadlessShell();
const app = express();
app.use(shell.frontDoor);
app.get('/', (_req, res) => res.send('<!doctype html><script src="/shell/bridge.js"></script>'));
const server = createServer(app);
shell.connectPages(server);
/**
 * Every upgraded socket, kept both to count the page's connections and to cut them.
 */
const connections: Duplex[] = [];
server.on('upgrade', (_request, socket) => connections.push(socket));
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
const { port } = server.address() as AddressInfo;
const origin = `http://localhost:${port}`;

async function stopServer(): Promise<void> {
  const stopped = new Promise((resolve) => server.close(resolve));
  server.closeAllConnections();
  // `closeAllConnections` leaves upgraded sockets open, and `close` would wait for them.
  // `splice(0)` also empties the list, so that counting starts anew after a restart.
  for (const connection of connections.splice(0)) connection.destroy();
  await stopped;
}
afterAll(stopServer);

const window = shell.createWindow({ title: 'Application', width: 800, height: 600, page: {} });
await window.page.load(`${origin}/`);

/** A job whose log is its state. */
const log = ['one'];
/**
 * One entry for each follower that the server knows, however many share it within the page.
 */
const followers = new Set<(event: JobStreamEvent) => void>();
shell.windowTopics.serve('jobs/', (tell) => {
  // Whoever follows gets the whole log first and then each new message, so a connection made anew
  // misses nothing.
  for (const message of log) tell({ type: 'log', message });
  followers.add(tell);
  return () => followers.delete(tell);
});
function write(message: string): void {
  log.push(message);
  for (const tell of followers) tell({ type: 'log', message });
}

test('whoever follows hears all in its order, also after the server was away, and over one connection', async () => {
  const page = await openWindow(shell, window);
  // `onStart` begins a new list. A replay therefore replaces what was heard, including a `break`,
  // and does not repeat it.
  await page.evaluate(`
    heard = { first: [], second: [] };
    follow = (name) =>
      followTopic('jobs/1', {
        onStart: () => (heard[name] = []),
        onEvent: ({ message }) => heard[name].push(message),
        onBreak: () => heard[name].push('break'),
      });
    leaveFirst = follow('first');
  `);
  const heard = () => page.evaluate('heard');
  await expect.poll(heard).toEqual({ first: ['one'], second: [] });
  write('two');
  await page.evaluate("follow('second')");
  await expect.poll(heard).toEqual({ first: ['one', 'two'], second: ['one', 'two'] });
  // Two followers in the page, yet one connection and one follower on the server.
  expect([connections.length, followers.size]).toEqual([1, 1]);

  await stopServer();
  await expect.poll(heard).toEqual({ first: ['one', 'two', 'break'], second: ['one', 'two', 'break'] });
  // Written while the page is cut off, so it can arrive only with the replayed log.
  write('three');
  await page.evaluate('leaveFirst()');
  // The same port again, because the page tries to come back at its old address.
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));
  // The first left during the break and keeps its old list; the second starts over and ends with
  // all three.
  await expect.poll(heard).toEqual({ first: ['one', 'two', 'break'], second: ['one', 'two', 'three'] });
  write('four');
  await expect.poll(heard).toMatchObject({ second: ['one', 'two', 'three', 'four'] });
  expect([connections.length, followers.size]).toEqual([1, 1]);
});

test('a window that does not keep up, or says too much, is let go', async () => {
  const page = await openWindow(shell, window);
  // A connection needs what the page itself would present: its key, the window's cookie and the
  // matching origin.
  const key = await page.evaluate<string>(`localStorage.getItem('${PAGE_KEY}')`);
  const [cookie] = await page.context().cookies();
  const headers = { cookie: `${cookie!.name}=${cookie!.value}` };
  const listen = async () => {
    const socket = new WebSocket(`${origin}/shell/events`, [PAGE_KEY, key], { origin, headers });
    await once(socket, 'open');
    socket.send(JSON.stringify({ follow: 'jobs/1' }));
    // An open socket does not yet mean that the wish to follow has been handled.
    await expect.poll(() => followers.size).toBe(1);
    return socket;
  };

  const slow = await listen();
  // A paused socket reads nothing, so what the server sends piles up on its side.
  slow.pause();
  // 50 messages of a million characters exceed the 32 MiB that a page may leave unread, with room
  // for what the system's own buffers take.
  for (let megabyte = 0; megabyte < 50; megabyte++) {
    for (const tell of followers) tell({ type: 'log', message: '-'.repeat(1_000_000) });
  }
  // Sooner than a window that has died would be missed.
  await expect.poll(() => followers.size).toBe(0);
  slow.terminate();

  const loud = await listen();
  // 5000 bytes are over the limit of 4096 for a page's message; 1009 is the WebSocket code for one
  // that is too big.
  loud.send('-'.repeat(5000));
  expect((await once(loud, 'close'))[0]).toBe(1009);
});

test('a program that offers a newer HTTP is answered in the usual one, with its body read', async () => {
  app.post('/echo', express.text(), (req, res) => res.send(req.body));
  // Node hands any request with an upgrade to the `upgrade` listener instead of the app. As `h2c`
  // is not `websocket`, the request must be put back without those headers, and its body with it,
  // to reach this route.
  const asked = request(`${origin}/echo`, {
    method: 'POST',
    headers: {
      'Content-Type': 'text/plain',
      Connection: 'Upgrade, HTTP2-Settings',
      Upgrade: 'h2c',
      'HTTP2-Settings': 'AAMAAABkAARAAAAA',
    },
  });
  asked.end('a body');
  const [answer] = await once(asked, 'response');
  expect(await text(answer)).toBe('a body');
});
