/*
 * Checks that a process forked by a script of `startNode` outlives the looks of the watch; its
 * word comes back through the script.
 */
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { endProcessTree } from './process-tree.js';
import { startNode } from './start-node.js';

/** Longer than the watch waits between two looks. */
const CHILD = "setTimeout(() => process.send('still here'), 1200)";

test('a script may start processes of its own', async () => {
  const script = `const { fork } = require('node:child_process');
    fork('-e', [${JSON.stringify(CHILD)}]).on('message', (word) => process.send(word));`;
  const child = startNode(['-e', script], { stdio: ['ignore', 'ignore', 'ignore', 'ipc'] });
  // Should the script close first, `word` is its exit code or null, so the test fails without
  // waiting for its time limit.
  const [word] = await Promise.race([once(child, 'message'), once(child, 'close')]);
  expect(word).toBe('still here');
  endProcessTree(child, 'SIGKILL');
});
