import type { CommandChannelMessage } from '../../../shared/command-channel.js';
import { isRecord } from '../../../shared/unknown-values.js';
import { withPageKey } from './page-key.js';
import { reloadAnswers } from './use-answer.js';

const FIRST_DELAY_MS = 3000;
const LONGEST_DELAY_MS = 30_000;

const VIEW_STREAM = '/api/command-channel/view-subscribe';
/** Whoever listens here gets the commands for the canvas, beside all that the other stream brings. */
const CANVAS_STREAM = '/api/command-channel/subscribe';

type Follower = { onMessage(message: CommandChannelMessage): void; isCanvas: boolean };

const followers = new Set<Follower>();
let current: { path: string | null; close(): void } = { path: null, close() {} };

/**
 * Receives what agents send to steer the interface, until stopped. All share one stream: browsers keep no more than six
 * connections to a server, and each answer that a model is writing takes one.
 */
export function followCommands(follower: Follower): () => void {
  followers.add(follower);
  queueMicrotask(chooseStream);
  return () => {
    followers.delete(follower);
    queueMicrotask(chooseStream);
  };
}

function chooseStream(): void {
  const hasCanvas = [...followers].some(({ isCanvas }) => isCanvas);
  const path = hasCanvas ? CANVAS_STREAM : followers.size > 0 ? VIEW_STREAM : null;
  if (path === current.path) return;
  const { path: lastPath, close: closeLast } = current;
  // Nothing is missed on the way to the canvas. Away from it, no command may come to where nobody carries it out.
  const staysForNow = lastPath === VIEW_STREAM && path !== null;
  if (!staysForNow) closeLast();
  current = { path, close: path ? openStream(path, closeLast) : () => {} };
}

/** Opens it again whenever it breaks. Returns what ends it for good. */
function openStream(path: string, onFirstOpen: () => void): () => void {
  let delayMs = FIRST_DELAY_MS;
  let source: EventSource;
  let retry: ReturnType<typeof setTimeout>;
  let isBroken = false;

  function open(): void {
    source = new EventSource(withPageKey(path));
    source.onopen = () => {
      delayMs = FIRST_DELAY_MS;
      onFirstOpen();
      // What changed meanwhile was told to nobody.
      if (isBroken) void reloadAnswers('');
      isBroken = false;
    };
    source.onmessage = ({ data }) => {
      const message = parse(data);
      // Only our own server writes on this stream.
      if (isRecord(message))
        for (const { onMessage } of followers) onMessage(message as CommandChannelMessage);
    };
    source.onerror = () => {
      source.close();
      isBroken = true;
      retry = setTimeout(open, delayMs);
      delayMs = Math.min(delayMs * 1.5, LONGEST_DELAY_MS);
    };
  }

  open();
  return () => {
    source.close();
    clearTimeout(retry);
    onFirstOpen();
  };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
