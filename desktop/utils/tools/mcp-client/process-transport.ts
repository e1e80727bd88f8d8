import type { ChildProcess } from 'node:child_process';
import { serializeMessage } from '@modelcontextprotocol/sdk/shared/stdio.js';
import type { Transport } from '@modelcontextprotocol/sdk/shared/transport.js';
import type { JSONRPCMessage } from '@modelcontextprotocol/sdk/types.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { readLines } from './steady-output.js';

/**
 * A server asks now and then whether we are still there, and tells how far it is. Each takes time, and one that does so
 * without end is no longer heard.
 */
const MAX_REQUESTS = 20;
const PER_MS = 1000;

/**
 * Speaks the protocol over the pipes of a program that runs already. Who has started the program also ends it. `onAnswer`
 * hears of each answer, also of one for which nobody waits any more.
 */
export function createProcessTransport(server: ChildProcess, onAnswer: () => void): Transport {
  const { stdin, stdout } = server;
  if (!stdin || !stdout) throw new Error('The server was started without pipes');

  const awaited = new Set<unknown>();
  let requestCount = 0;
  let countedSinceMs = 0;

  function isWorthReading(message: JSONRPCMessage): boolean {
    if (!('method' in message)) {
      const isAwaited = awaited.delete(message.id);
      if (isAwaited) onAnswer();
      return isAwaited;
    }
    const nowMs = performance.now();
    if (nowMs - countedSinceMs > PER_MS) [requestCount, countedSinceMs] = [0, nowMs];
    requestCount += 1;
    return requestCount <= MAX_REQUESTS;
  }

  const transport: Transport = {
    // Stands for "connected before", so that the client library leaves the greeting to us: it would give up a server
    // that never answers one.
    sessionId: 'pipes',
    async start() {
      server.once('close', () => transport.onclose?.());
      // Each write tells of its own failure; unheard, this event would end the application.
      stdin.on('error', () => {});
      readLines(stdout, (line) => {
        const message = parseMessage(line);
        if (message && isWorthReading(message)) transport.onmessage?.(message);
      });
    },
    send: (message) =>
      new Promise((resolve, reject) => {
        if ('method' in message && 'id' in message) awaited.add(message.id);
        stdin.write(serializeMessage(message), (error) => {
          if (error) reject(new Error(`Failed to send request: ${error.message}`));
          else resolve();
        });
      }),
    async close() {},
  };
  return transport;
}

/** Answers, requests and how far a call is. Everything else is news or noise, and some servers write a lot of both. */
const WORTH_READING = /"id"|"notifications\/progress"/;

function parseMessage(line: string): JSONRPCMessage | undefined {
  if (!WORTH_READING.test(line)) return undefined;
  try {
    const message: unknown = JSON.parse(line);
    // The client library checks every message.
    return isRecord(message) ? (message as JSONRPCMessage) : undefined;
  } catch {
    return undefined;
  }
}
