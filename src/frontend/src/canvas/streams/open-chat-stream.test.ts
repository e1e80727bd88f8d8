import { expect, test, vi } from 'vitest';
import { openChatStream } from './open-chat-stream.js';
import { type Reply, startChatServer } from './test-chat-server.js';

const { answers, requests } = await startChatServer();

test('many answers at once leave connections for everything else', async () => {
  const replies: Reply[] = [];
  answers.set('/api/chat/stream', (reply) => {
    reply.write('{"type":"assistantText","text":"Hi"}\n');
    replies.push(reply);
  });
  answers.set('/api/refused', (reply) => reply.writeHead(500).end());
  let waitingCount = 0;
  const read = async (path: string, signal?: AbortSignal) => {
    let isWaiting = false;
    const onWait = (isNow: boolean) => {
      waitingCount += Number(isNow) - Number(isWaiting);
      isWaiting = isNow;
    };
    for await (const _event of (await openChatStream({ path, body: {}, signal, onWait }))!);
  };

  const cancelled = new AbortController();
  const streams = [
    read('/api/chat/stream', cancelled.signal).catch(() => {}),
    ...Array.from({ length: 6 }, () => read('/api/chat/stream')),
  ];
  await vi.waitUntil(() => replies.length === 3);
  const refused = expect(read('/api/refused')).rejects.toThrow('500');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(requests).toHaveLength(3);
  expect(waitingCount).toBe(5);

  cancelled.abort();
  await vi.waitUntil(() => replies.length === 4);
  for (let ended = 1; ended < 7; ended++) {
    await vi.waitUntil(() => replies.length > ended);
    replies[ended]!.end();
  }
  await Promise.all(streams);
  await refused;
  expect(waitingCount).toBe(0);
});
