import type { Response } from 'express';
import type { Clock } from '../../../../src/backend/base/clock/clock.js';
import type { CommandChannelMessage } from '../../../../src/shared/command-channel.js';
import { startServerSentEvents } from '../../system/http/streams.js';

const HEARTBEAT_INTERVAL = 15_000;

/** The listeners of one kind, in the order in which they came. Each leaves when its connection ends. */
export function createEventStreams(clock: Clock) {
  const streams = new Set<ReturnType<typeof startServerSentEvents>>();

  function setupSseClient(res: Response): void {
    const stream = startServerSentEvents(res);
    const send = (message: CommandChannelMessage) => stream.write(message);
    send({ type: 'connected', timestamp: clock.now() });
    streams.add(stream);

    let stopHeartbeat = () => {};
    const leave = () => {
      stopHeartbeat();
      streams.delete(stream);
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
    const open = [...streams].filter((stream) => stream.isOpen());
    for (const stream of open) stream.write(message);
    return open.length;
  }

  /** Only to whoever came first; false when nobody is there any more. */
  function sendToFirst(message: CommandChannelMessage): boolean {
    const first = [...streams].find((stream) => stream.isOpen());
    first?.write(message);
    return first !== undefined;
  }

  return { setupSseClient, sendToAll, sendToFirst, count: () => streams.size };
}
