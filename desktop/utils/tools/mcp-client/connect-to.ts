import type { ChildProcess } from 'node:child_process';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ServerConnection } from './server-connection.js';

/** One for each process: two readers of its output would take each other's answers. */
const connections = new WeakMap<ChildProcess, Promise<ServerConnection>>();

/** When each has last said something by which it can work. */
const lastAnswers = new WeakMap<ChildProcess, number>();

export function connectTo(server: ChildProcess, clock: Clock = systemClock): Promise<ServerConnection> {
  // The protocol's library takes a third of a second to load, and the application starts without it.
  const connection =
    connections.get(server) ??
    import('./server-connection.js').then(({ openConnection }) =>
      openConnection(server, clock, () => lastAnswers.set(server, clock.now())),
    );
  connections.set(server, connection);
  // A program without pipes never started. Whoever asks it for something learns of it.
  connection.catch(() => {});
  return connection;
}

export function hasAnswered(server: ChildProcess, sinceMs = 0): boolean {
  return (lastAnswers.get(server) ?? -1) >= sinceMs;
}
