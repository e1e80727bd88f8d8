import type { Readable } from 'node:stream';
import { systemClock } from '#base/clock/clock.js';

const PAUSE_AFTER_LENGTH = 4 * 1024 * 1024;
const PAUSE_MS = 500;
const MAX_LINE_LENGTH = 16 * 1024 * 1024;

/** Reads all that a program writes. One that floods its output has to wait at times, so that nobody else must. */
export function readSteadily(output: Readable, onText: (text: string) => void): void {
  let lengthUntilPause = PAUSE_AFTER_LENGTH;
  output.setEncoding('utf8').on('data', (text: string) => {
    onText(text);
    lengthUntilPause -= text.length;
    if (lengthUntilPause > 0) return;
    lengthUntilPause = PAUSE_AFTER_LENGTH;
    output.pause();
    systemClock.after(PAUSE_MS, () => output.resume());
  });
}

/** Lines that are too long to be a message are dropped. */
export function readLines(output: Readable, onLine: (line: string) => void): void {
  let unfinished = '';
  readSteadily(output, (text) => {
    const lines = text.split('\n');
    lines[0] = unfinished + lines[0];
    unfinished = lines.pop()!;
    if (unfinished.length > MAX_LINE_LENGTH) unfinished = '';
    for (const line of lines) onLine(line);
  });
}
