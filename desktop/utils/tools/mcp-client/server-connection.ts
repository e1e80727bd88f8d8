import type { ChildProcess } from 'node:child_process';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import {
  ErrorCode,
  LATEST_PROTOCOL_VERSION,
  McpError,
  type Progress,
  type Result,
  ResultSchema,
} from '@modelcontextprotocol/sdk/types.js';
import type { Clock } from '#base/clock/clock.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { createProcessTransport } from './process-transport.js';

export type Ask = (method: string, params: JsonRecord) => Promise<Result>;

export type ServerConnection = ReturnType<typeof openConnection>;

type Patience = {
  /** Begins anew whenever the server tells how far it is. */
  timeoutMs: number;
  timeoutMessage: string;
  onProgress?: (text: string) => void;
  /** Once it is aborted, no news buys the server more time. */
  signal?: AbortSignal;
};

/** So long a server may take over the greeting before it is asked all the same. */
const GREETING_MS = 2500;
/** Downloads tell of each piece. */
const BETWEEN_NEWS_MS = 500;
const CLIENT = { name: 'kestrelbay', version: '1.0.0' };
/** The library would else end a request by a clock of its own. */
const WITHOUT_END = { timeout: 2 ** 31 - 1 };

export function openConnection(server: ChildProcess, clock: Clock, onAnswer: () => void) {
  const client = new Client(CLIENT);
  let instructions = '';
  let greeted = client.connect(createProcessTransport(server, onAnswer)).then(greet);
  // Whoever asks later learns of it.
  greeted.catch(() => {});

  async function greet(): Promise<void> {
    const params = { protocolVersion: LATEST_PROTOCOL_VERSION, capabilities: {}, clientInfo: CLIENT };
    // Never cancelled: the protocol forbids it, and a slow server still reads all requests in their order.
    const answer = client.request({ method: 'initialize', params }, ResultSchema, WITHOUT_END);
    await new Promise<void>((resolve) => {
      const stopWaiting = clock.after(GREETING_MS, resolve);
      // A refusal is an answer too: simple servers know nothing but their tools.
      void answer
        .then(
          (given) => {
            instructions = textOf(given.instructions).trim();
          },
          () => {},
        )
        .then(() => {
          stopWaiting();
          resolve();
        });
    });
    await client.notification({ method: 'notifications/initialized' });
  }

  /** Lets `conversation` ask the server, and cancels what is still open when the time is over. */
  async function talk<T>(
    { timeoutMs, timeoutMessage, onProgress, signal: stop }: Patience,
    conversation: (ask: Ask) => Promise<T>,
  ): Promise<T> {
    const cancellation = new AbortController();
    let stopTimer = () => {};
    let giveUp = () => {};
    const timeIsOver = new Promise<never>((_, reject) => {
      giveUp = () => {
        reject(new Error(timeoutMessage));
        cancellation.abort();
      };
    });
    const startTimer = () => {
      stopTimer();
      stopTimer = clock.after(timeoutMs, giveUp);
    };
    let toldMs = Number.NEGATIVE_INFINITY;
    const onprogress = (progress: Progress) => {
      if (!stop?.aborted) startTimer();
      if (clock.now() - toldMs < BETWEEN_NEWS_MS) return;
      toldMs = clock.now();
      onProgress?.(describeProgress(progress));
    };
    const options = { ...WITHOUT_END, signal: cancellation.signal, ...(onProgress && { onprogress }) };
    const ask: Ask = (method, params) => client.request({ method, params }, ResultSchema, options);
    startTimer();
    try {
      return await Promise.race([timeIsOver, greeted.then(() => conversation(ask))]);
    } finally {
      stopTimer();
    }
  }

  /**
   * Like `talk`, for what does no harm twice. A server elsewhere knows nobody any more after it was started anew, and refuses
   * everything until it is greeted again.
   */
  async function talkAgain<T>(patience: Patience, conversation: (ask: Ask) => Promise<T>): Promise<T> {
    const known = greeted;
    try {
      return await talk(patience, conversation);
    } catch (error) {
      const isRefused = error instanceof McpError && error.code !== ErrorCode.ConnectionClosed;
      // One without tools says so each time.
      if (!isRefused || error.code === ErrorCode.MethodNotFound) throw error;
      // Others may have greeted it meanwhile.
      if (greeted === known) greeted = greet();
      return talk(patience, conversation);
    }
  }

  return { talk, talkAgain, readInstructions: () => instructions };
}

function describeProgress({ progress, total, message }: Progress): string {
  return message || (total ? `${progress} of ${total}` : String(progress));
}
