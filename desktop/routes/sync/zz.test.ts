/*
 * Measures how long large pushes and pulls take for one paired phone and prints the figures,
 * without setting limits. The steps run one after another on the same server through one timing
 * helper, so the pulls come after everything has been pushed.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { test } from 'vitest';
import { startPhoneSync } from './test-phone.js';

const { pairNewPhone } = await startPhoneSync();
test('perf', async () => {
  const phone = await pairNewPhone();
  const timed = async (name: string, work: () => Promise<unknown>) => {
    // Samples the event loop of this process each millisecond. The maximum is in nanoseconds,
    // hence the division by 1e6 below.
    const h = monitorEventLoopDelay({ resolution: 1 });
    h.enable();
    const t = performance.now();
    const r: any = await work();
    h.disable();
    console.log(
      name,
      Math.round(performance.now() - t),
      'ms; longest stretch',
      Math.round(h.max / 1e6),
      JSON.stringify(r?.body?.results ?? ''),
      JSON.stringify(r?.body?.error ?? ''),
    );
    return r;
  };
  // 26 characters taken 20 times, so 520 in each text before its number.
  const text = 'Some words about the sea. '.repeat(20);
  // The titles repeat after 200, which makes 50 turns for each chat.
  await timed('push 10000 turns', () =>
    phone.push({
      conversations: Array.from({ length: 10000 }, (_, i) => ({
        id: `c${i}`,
        content: text + i,
        conversationTitle: `Chat ${i % 200}`,
      })),
    }),
  );
  await timed('push 1000 notes', () =>
    phone.push({
      notebook: Array.from({ length: 1000 }, (_, i) => ({ id: `n${i}`, title: `Note ${i}`, body: text + i })),
    }),
  );
  await timed('push 500 todos', () =>
    phone.push({
      todos: Array.from({ length: 500 }, (_, i) => ({ op: 'add', id: `t${i}`, text: `Do ${i}` })),
    }),
  );
  // 8,000,000 bytes become 10,666,668 characters of base64.
  await timed('push 11 MB photo', () =>
    phone.push({ media: [{ id: 'm', dataB64: Buffer.alloc(8e6, 'abcdefghijklmnop').toString('base64') }] }),
  );
  await timed('pull', () => phone.pull());
  await timed('pull', () => phone.pull());
  // Not timed, as it only supplies the keys of the chats to ask for next.
  const p = await phone.pull();
  await timed('pull with chats', () =>
    phone.pull(
      `?mobileChatsWanted=${encodeURIComponent(
        p
          .read('mobile-chats')
          .convs.slice(0, 60)
          .map((c: any) => c.key)
          .join(),
      )}`,
    ),
  );
});
