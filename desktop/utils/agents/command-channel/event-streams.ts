import type { Response } from 'express';
import type { Clock } from '#base/clock/clock.js';
import type { CommandChannelMessage } from '#shared/lumora/command-channel.js';
import { startServerSentEvents } from '../../system/http/streams.js';

const HEARTBEAT_INTERVAL = 15_000;

type Listener = { write(message: CommandChannelMessage): void; isOpen(): boolean };

/** The listeners of one kind, in the order in which they came. Each leaves when its connection ends. */
export function createEventStreams(clock: Clock) {
  const listeners = new Set<Listener>();

  /** A window, which hears this beside all else. What this answers lets it leave. */
  function addWindow(tell: (message: CommandChannelMessage) => void): () => void {
    const listener = { write: tell, isOpen: () => true };
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  /** Another program, which holds a request open for it. */
  function setupSseClient(res: Response): void {
    const stream = startServerSentEvents(res);
    const send = (message: CommandChannelMessage) => stream.write(message);
    send({ type: 'connected', timestamp: clock.now() });
    listeners.add(stream);

    let stopHeartbeat = () => {};
    const leave = () => {
      stopHeartbeat();
      listeners.delete(stream);
    };
    const beat = () => {
      if (!stream.isOpen()) return leave();
      stream.comment('heartbeat');
      stopHeartbeat = clock.after(HEARTBEAT_INTERVAL, beat);
    };
    stopHeartbeat = clock.after(HEARTBEAT_INTERVAL, beat);
    res.on('close', leave);
  }

  /** Answers how many have got it. */
  function sendToAll(message: CommandChannelMessage): number {
    const open = [...listeners].filter((listener) => listener.isOpen());
    for (const listener of open) listener.write(message);
    return open.length;
  }

  /** Only to whoever came first; false when nobody is there any more. */
  function sendToFirst(message: CommandChannelMessage): boolean {
    const first = [...listeners].find((listener) => listener.isOpen());
    first?.write(message);
    return first !== undefined;
  }

  return { addWindow, setupSseClient, sendToAll, sendToFirst, count: () => listeners.size };
}
