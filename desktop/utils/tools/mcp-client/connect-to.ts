import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '../../../../src/backend/base/clock/clock.js';
import type { ServerConnection } from './server-connection.js';

/** One for each process: two readers of its output would take each other's answers. */
const connections = new WeakMap<ChildProcess, Promise<ServerConnection>>();

export function connectTo(server: ChildProcess, clock: Clock = systemClock): Promise<ServerConnection> {
  // The protocol's library takes a third of a second to load, and the application starts without it.
  const connection =
    connections.get(server) ??
    import('./server-connection.js').then(({ openConnection }) => openConnection(server, clock));
  connections.set(server, connection);
  // A program without pipes never started. Whoever asks it for something learns of it.
  connection.catch(() => {});
  return connection;
}
