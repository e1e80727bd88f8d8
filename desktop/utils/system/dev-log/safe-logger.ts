import { type Clock, systemClock } from '#base/clock/clock.js';
import { createRotatingFile, DEFAULT_MAX_BYTES, DEFAULT_TAIL_BYTES } from './rotating-file.js';

export const DEFAULT_BURST_LINES = 20;

const FLUSH_DELAY_MS = 1100;

type EventClass = 'developer-event' | 'operational-event';
type BurstWindow = { second: number; lines: number; suppressed: number; isFlushPending: boolean };

type SafeLoggerOptions = {
  filePath: string;
  isEnabled: () => boolean;
  clock?: Clock;
  /** Only its error stream is used: standard output belongs to the built-in MCP server's protocol. */
  console?: Pick<Console, 'error'>;
  maxBytes?: number;
  tailBytes?: number;
  burstLines?: number;
};

/**
 * A log that cannot leak: its operations take no text, so all it ever holds are fixed event markers. A storm of
 * events costs a few lines per second and one that counts the rest.
 */
export function createPersistentSafeLogger(options: SafeLoggerOptions) {
  const { filePath, isEnabled, clock = systemClock, console = globalThis.console } = options;
  const { maxBytes = DEFAULT_MAX_BYTES, tailBytes = DEFAULT_TAIL_BYTES } = options;
  const { burstLines = DEFAULT_BURST_LINES } = options;
  if (typeof filePath !== 'string' || !filePath) throw new TypeError('filePath is required');
  if (typeof isEnabled !== 'function') throw new TypeError('isEnabled must be a function');

  const file = createRotatingFile({ path: filePath, maxBytes, tailBytes });
  const windows = new Map<EventClass, BurstWindow>();

  function emit(eventClass: EventClass): void {
    const second = Math.floor(clock.now() / 1000);
    const window = windows.get(eventClass) ?? { second, lines: 0, suppressed: 0, isFlushPending: false };
    windows.set(eventClass, window);
    if (window.second !== second) {
      flush(eventClass, window);
      window.second = second;
      window.lines = 0;
    }
    if (window.lines < burstLines) {
      window.lines += 1;
      writeMarker(`[${eventClass}]`);
      return;
    }
    window.suppressed += 1;
    if (!window.isFlushPending) {
      window.isFlushPending = true;
      clock.after(FLUSH_DELAY_MS, () => flush(eventClass, window));
    }
  }

  function flush(eventClass: EventClass, window: BurstWindow): void {
    window.isFlushPending = false;
    if (window.suppressed === 0) return;
    const { suppressed } = window;
    window.suppressed = 0;
    writeMarker(`[${eventClass}] x${suppressed} coalesced`);
  }

  function writeMarker(marker: string): void {
    writeToConsole(marker);
    try {
      file.append(`[${new Date(clock.now()).toISOString()}] ${marker}\n`);
    } catch {
      writeToConsole('Failed to write persistent developer event');
    }
  }

  function writeToConsole(text: string): void {
    try {
      console.error(text);
    } catch {
      // The terminal that started the application may be gone; logging must never break its caller.
    }
  }

  return {
    debug(): void {
      if (isEnabled()) emit('developer-event');
    },
    always: (): void => emit('operational-event'),
  };
}
