/*
 * Measures findPages and searchPages on a notebook filled with 5000 generated pages and prints the
 * times of three rounds. No result is compared with anything, so the test fails when a call throws
 * or the 120 seconds run out.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { test } from 'vitest';
import { createTestNotebook } from './test-notebook.js';
test('bench', async () => {
  const notebook = createTestNotebook();
  const manager = notebook.open();
  const words = Array.from({ length: 8000 }, (_, n) => `w${(n * 7919).toString(36)}`);
  const text = (n: number) => `<p>${Array.from({ length: 600 }, (_, i) => words[(n * 31 + i * i) % 8000]).join(' ')}</p>`;
  // Pages 0, 500 and so on up to 4500 get the sentence about Kafka, ten in all.
  await manager.createPagesBulk('anna', Array.from({ length: 5000 }, (_, n) => ({ domain: 'D', title: `Page ${n}`, content: text(n) + (n % 500 ? '' : ' we chose Kafka as a broker') })));
  for (let i = 0; i < 3; i++) {
    const delay = monitorEventLoopDelay({ resolution: 1 }); delay.enable();
    let t = performance.now();
    const found = await manager.findPages('anna', 'why did we choose Kafka as message broker');
    console.log('find', found.length, Math.round(performance.now() - t), 'ms; longest block', delay.max / 1e6);
    t = performance.now();
    await manager.searchPages('anna', 'why did we choose Kafka');
    console.log('search', Math.round(performance.now() - t));
  }
}, 120000);
