import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ServerConnection } from './server-connection.js';

/** One for each process: two readers of its output would take each other's answers. */
const connections = new WeakMap<ChildProcess, Promise<ServerConnection>>();

/** Those that have said something, so that they can work. */
const answering = new WeakSet<ChildProcess>();

export function connectTo(server: ChildProcess, clock: Clock = systemClock): Promise<ServerConnection> {
  // The protocol's library takes a third of a second to load, and the application starts without it.
  const connection =
    connections.get(server) ??
    import('./server-connection.js').then(({ openConnection }) =>
      openConnection(server, clock, () => answering.add(server)),
    );
  connections.set(server, connection);
  // A program without pipes never started. Whoever asks it for something learns of it.
  connection.catch(() => {});
  return connection;
}

export function hasAnswered(server: ChildProcess): boolean {
  return answering.has(server);
}
