import type { ChildProcess } from 'node:child_process';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { LATEST_PROTOCOL_VERSION, type Result, ResultSchema } from '@modelcontextprotocol/sdk/types.js';
import type { Clock } from '#base/clock/clock.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createProcessTransport } from './process-transport.js';

export type Ask = (method: string, params: JsonRecord) => Promise<Result>;

export type ServerConnection = ReturnType<typeof openConnection>;

/** So long a server may take over the greeting before it is asked all the same. */
const GREETING_MS = 2500;
const CLIENT = { name: 'kestrelbay', version: '1.0.0' };

export function openConnection(server: ChildProcess, clock: Clock, onAnswer: () => void) {
  const client = new Client(CLIENT);
  const greeted = client.connect(createProcessTransport(server)).then(greet);
  // Whoever asks later learns of it.
  greeted.catch(() => {});

  async function greet(): Promise<void> {
    const params = { protocolVersion: LATEST_PROTOCOL_VERSION, capabilities: {}, clientInfo: CLIENT };
    // Never cancelled: the protocol forbids it, and a slow server still reads all requests in their order.
    const options = { timeout: 2 ** 31 - 1 };
    const answer = client.request({ method: 'initialize', params }, ResultSchema, options);
    // A refusal is an answer, too, and who has ended counts as neither.
    answer.then(onAnswer, onAnswer);
    await new Promise<void>((resolve) => {
      const stopWaiting = clock.after(GREETING_MS, resolve);
      // A refusal is an answer too: simple servers know nothing but their tools.
      void answer
        .catch(() => {})
        .then(() => {
          stopWaiting();
          resolve();
        });
    });
    await client.notification({ method: 'notifications/initialized' });
  }

  /** Lets `conversation` ask the server, and cancels what is still open when the time is over. */
  async function talk<T>(
    { timeoutMs, timeoutMessage }: { timeoutMs: number; timeoutMessage: string },
    conversation: (ask: Ask) => Promise<T>,
  ): Promise<T> {
    const cancellation = new AbortController();
    const { signal } = cancellation;
    const ask: Ask = (method, params) => client.request({ method, params }, ResultSchema, { signal });
    let stopTimer = () => {};
    const timeIsOver = new Promise<never>((_, reject) => {
      stopTimer = clock.after(timeoutMs, () => {
        reject(new Error(timeoutMessage));
        cancellation.abort();
      });
    });
    try {
      return await Promise.race([timeIsOver, greeted.then(() => conversation(ask))]);
    } finally {
      stopTimer();
    }
  }

  return { talk };
}
