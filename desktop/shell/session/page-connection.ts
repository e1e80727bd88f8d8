import type { WebSocket } from 'ws';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { WindowTopics } from '../../utils/system/window-topics/window-topics.js';

const BEAT_MS = 15_000;
/** What a page may leave unread. Only a picture for the clipboard comes near it. */
const MAX_UNREAD_BYTES = 32 * 1024 * 1024;

export type PageConnection = ReturnType<typeof createPageConnection>;

/** Tells one page all that it has to hear: what the main process sends it, and the topics that it follows. */
export function createPageConnection(socket: WebSocket, windowTopics: WindowTopics) {
  const followed = new Map<string, () => void>();
  let isHeard = true;

  /** Resolves once the page has it, or is gone. */
  function tell(message: object): Promise<void> {
    // A page that does not keep up may come back and hear how things stand.
    if (socket.bufferedAmount > MAX_UNREAD_BYTES) socket.terminate();
    return new Promise((resolve) => socket.send(JSON.stringify(message), () => resolve()));
  }

  /** Whoever asks once more hears everything from the beginning. */
  function follow(topic: string): void {
    leave(topic);
    void tell({ topic, isStart: true });
    followed.set(
      topic,
      windowTopics.follow(topic, (event) => void tell({ topic, event })),
    );
  }

  function leave(topic: string): void {
    followed.get(topic)?.();
    followed.delete(topic);
  }

  const beat = setInterval(() => {
    if (!isHeard) socket.terminate();
    isHeard = false;
    // The browser answers by itself, also for a page that sleeps. The page in turn wants to hear that somebody is there.
    socket.ping();
    void tell({});
  }, BEAT_MS);
  socket.on('pong', () => {
    isHeard = true;
  });
  socket.on('message', (data) => {
    try {
      const wish = recordOf(JSON.parse(String(data)));
      if (wish.follow) follow(textOf(wish.follow));
      if (wish.leave) leave(textOf(wish.leave));
    } catch (error) {
      // Nobody stands behind this who could catch it, and a topic that fails must not end the application.
      console.error(error);
    }
  });
  socket.on('close', () => {
    clearInterval(beat);
    for (const topic of [...followed.keys()]) leave(topic);
  });
  // Such as a message that is too long. The connection closes after it.
  socket.on('error', () => {});

  return { tell, onClose: (listener: () => void) => void socket.on('close', listener) };
}
