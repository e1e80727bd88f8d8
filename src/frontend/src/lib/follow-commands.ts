import type { CommandChannelMessage } from '../../../shared/command-channel.js';
import { isRecord } from '../../../shared/records.js';
import { withPageKey } from './page-key.js';

const FIRST_DELAY_MS = 3000;
const LONGEST_DELAY_MS = 30_000;

/** Follows one of the server's streams of commands, through which agents steer the interface, until stopped. */
export function followCommands(
  path: string,
  onMessage: (message: CommandChannelMessage) => void,
): () => void {
  let delayMs = FIRST_DELAY_MS;
  let source: EventSource;
  let retry: ReturnType<typeof setTimeout>;

  function open(): void {
    source = new EventSource(withPageKey(path));
    source.onopen = () => {
      delayMs = FIRST_DELAY_MS;
    };
    source.onmessage = ({ data }) => {
      const message = parse(data);
      // Only our own server writes on this stream.
      if (isRecord(message)) onMessage(message as CommandChannelMessage);
    };
    source.onerror = () => {
      source.close();
      retry = setTimeout(open, delayMs);
      delayMs = Math.min(delayMs * 1.5, LONGEST_DELAY_MS);
    };
  }

  open();
  return () => {
    source.close();
    clearTimeout(retry);
  };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
