import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import { join } from 'node:path';
import { rmSync } from '#base/files/rename-and-remove.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { receiveVisitors } from '../../lifecycle/find-available-port.js';

/** What the tab asks for at its own address, and what it wants to be shown. */
type Appointment = { path: string; proof: string };

type Note = Appointment & { port: number; madeAt: number };

const FILE = 'left-tab.json';
/** So long the tab knocks, and so long it is waited for. */
const PATIENCE_MS = 60_000;

/**
 * A tab of the user's browser stays open while the application starts anew, and cannot know where the next run serves its
 * pages. So they meet at the tab's old address, which is the only one that its page may ask.
 */
export function arrangeMeeting(userDataDir: string, tabAddress: string): Appointment {
  const appointment = { path: `/shell/again/${createSecret()}`, proof: createSecret() };
  const note: Note = { ...appointment, port: Number(new URL(tabAddress).port), madeAt: Date.now() };
  writeFileSync(join(userDataDir, FILE), JSON.stringify(note), { mode: 0o600 });
  return appointment;
}

/**
 * Leads the tab that the run before has left to `address`, if there is one. Of several, the first: the others follow once
 * that one shows the new run's window.
 */
export function meetLeftTab(userDataDir: string, address: string): void {
  const note = takeNote(join(userDataDir, FILE));
  if (!note || Date.now() - note.madeAt > PATIENCE_MS) return;
  let isMet = false;
  const answer: RequestListener = (request, response) => {
    response.setHeader('connection', 'close');
    if (isMet || request.url !== note.path) {
      response.writeHead(404).end();
      return;
    }
    isMet = true;
    response.writeHead(200, { 'content-type': 'application/json' });
    response.end(JSON.stringify({ proof: note.proof, address }));
    stop();
  };
  // The tab asks for `localhost`, which may mean either.
  const servers = ['127.0.0.1', '::1'].map((host) => {
    const server = createServer(answer);
    // Another program may have the port by now: then the address in the terminal is left.
    server.on('error', () => {});
    return server.listen(note.port, host).unref();
  });
  // Mostly this run holds it already, for its own server.
  receiveVisitors((visitor) => void servers[0]!.emit('connection', visitor));
  const stop = () => {
    for (const server of servers) server.close();
    receiveVisitors();
  };
  setTimeout(stop, PATIENCE_MS).unref();
}

/** Each is good for one run. */
function takeNote(path: string): Note | null {
  try {
    const note: unknown = JSON.parse(readFileSync(path, 'utf8'));
    rmSync(path);
    return isRecord(note) ? (note as Note) : null;
  } catch {
    return null;
  }
}

function createSecret(): string {
  return randomBytes(32).toString('base64url');
}
