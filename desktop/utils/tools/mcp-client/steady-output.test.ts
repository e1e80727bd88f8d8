/*
 * Real streams run through `readLines` to hold it to two limits: how much it takes before the
 * writer has to wait, and how long a line may grow.
 */
import { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { readLines } from './steady-output.js';

const MEGABYTE = 1024 * 1024;

test('output without end has to wait', async () => {
  const flood = new Readable({
    read() {
      this.push(`${'x'.repeat(MEGABYTE)}\n`);
    },
  });
  let lineCount = 0;
  readLines(flood, () => {
    lineCount += 1;
  });
  await pause(200);
  flood.destroy();
  expect(lineCount).toBe(4);
});

test('a line without end is dropped, and the next one read', async () => {
  const lengths: number[] = [];
  // Seventeen megabytes exceed the limit of sixteen, so the collected text is emptied and `end`
  // arrives alone, with length 3.
  const output = Readable.from([...Array(17).fill('x'.repeat(MEGABYTE)), 'end\n', '{}\n'], {
    objectMode: false,
  });
  readLines(output, (line) => lengths.push(line.length));
  await new Promise((resolve) => output.on('end', resolve));
  expect(lengths).toEqual([3, 2]);
});
