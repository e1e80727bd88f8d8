import type { ChildProcess } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

export type DevToolsPipe = ReturnType<typeof openDevToolsPipe>;

type EventListener = (params: JsonRecord, sessionId: string | undefined) => void;

/**
 * Speaks the DevTools protocol with a browser over two inherited pipes (descriptors 3 and 4). Unlike a debugging port,
 * no other program can reach them.
 */
export function openDevToolsPipe(browser: ChildProcess) {
  const input = browser.stdio[3] as Writable;
  const output = browser.stdio[4] as Readable;
  const waiting = new Map<
    number,
    { resolve: (result: JsonRecord) => void; reject: (error: Error) => void }
  >();
  const listeners = new Map<string, EventListener[]>();
  let lastId = 0;
  let isClosed = false;
  let unread = '';
  let announceClosed = (_error: Error) => {};
  /** Rejects when the browser is gone. */
  const closed = new Promise<never>((_resolve, reject) => {
    announceClosed = reject;
  });
  closed.catch(() => {});

  output.setEncoding('utf8');
  output.on('data', (chunk: string) => {
    const messages = (unread + chunk).split('\0');
    unread = messages.pop()!;
    for (const message of messages) receive(JSON.parse(message));
  });
  // Writing to a browser that has just ended fails; the calls in flight are told by `close`.
  for (const stream of [input, output]) stream.on('error', () => {});
  output.on('close', close);
  browser.on('error', close);

  function close(): void {
    isClosed = true;
    const error = new Error('The browser has closed');
    announceClosed(error);
    for (const { reject } of waiting.values()) reject(error);
    waiting.clear();
  }

  function receive(message: JsonRecord): void {
    const call = waiting.get(message.id as number);
    if (call) {
      waiting.delete(message.id as number);
      if (isRecord(message.error)) call.reject(new Error(String(message.error.message)));
      else call.resolve(message.result as JsonRecord);
      return;
    }
    const params = recordOf(message.params);
    for (const listener of listeners.get(message.method as string) ?? []) {
      listener(params, message.sessionId as string | undefined);
    }
  }

  /** Commands of a page carry its session; those without one go to the browser itself. */
  function send(method: string, params: JsonRecord = {}, sessionId?: string): Promise<JsonRecord> {
    if (isClosed) return Promise.reject(new Error('The browser has closed'));
    const id = ++lastId;
    input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => waiting.set(id, { resolve, reject }));
  }

  function on(method: string, listener: EventListener): void {
    listeners.set(method, [...(listeners.get(method) ?? []), listener]);
  }

  return { send, on, closed };
}
