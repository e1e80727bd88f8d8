import { EventEmitter } from 'node:events';
import type { MessagePort, Worker } from 'node:worker_threads';
import { errorMessage } from '#shared/values/unknown-values.js';

type Functions = Record<string, (...args: never[]) => unknown>;
type Message =
  /** Without an id, nobody waits for the answer. */
  | { name: string; args: never[]; id?: number }
  | { id: number; result: unknown }
  | { id: number; error: string };

/** The other end: a child process, or for the child `process` itself. */
export type Channel = Pick<EventEmitter, 'on' | 'once'> & {
  connected?: boolean;
  send?(message: unknown): unknown;
};

export type ProcessCalls<Theirs extends Functions> = {
  /** Rejects when the function does, and when the other process ends before it has answered. */
  call<Name extends keyof Theirs & string>(
    name: Name,
    ...args: Parameters<Theirs[Name]>
  ): Promise<Awaited<ReturnType<Theirs[Name]>>>;
  /** The same for what needs no answer. */
  tell<Name extends keyof Theirs & string>(name: Name, ...args: Parameters<Theirs[Name]>): void;
};

/**
 * Lets two processes or threads call each other's functions. Calls begin in the order in which they were made, and go on side by side.
 * Of an error, only the message arrives. The name is told when the other process has ended without an answer.
 */
export function connectCalls<Theirs extends Functions>(
  other: Channel,
  own: Functions,
  otherName: string,
): ProcessCalls<Theirs> {
  const waiting = new Map<number, { resolve: (result: unknown) => void; reject: (error: Error) => void }>();
  const hasEnded = () => new Error(`${otherName} has ended unexpectedly`);
  let lastId = 0;

  other.on('message', (message: Message) => {
    if ('name' in message) {
      void answer(own, message).then((answered) => message.id && send(answered));
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if ('error' in message) call?.reject(new Error(message.error));
    else call?.resolve(message.result);
  });
  other.once('disconnect', () => {
    for (const { reject } of waiting.values()) reject(hasEnded());
    waiting.clear();
  });

  // What could not be sent, or not even started, ends the connection as well.
  other.on('error', () => {});

  function send(message: object): void {
    if (other.connected) other.send?.(message);
  }

  function call(name: string, ...args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (!other.connected) return reject(hasEnded());
      const id = ++lastId;
      send({ id, name, args });
      waiting.set(id, { resolve, reject });
    });
  }

  return {
    // A function answers what its type says, also across processes.
    call: call as ProcessCalls<Theirs>['call'],
    tell: (name, ...args) => send({ name, args }),
  };
}

async function answer(functions: Functions, { id, name, args }: Extract<Message, { name: string }>) {
  try {
    return { id, result: await functions[name]!(...args) };
  } catch (error) {
    return { id, error: errorMessage(error) };
  }
}

/** The other end where that is a thread: the worker, or for the worker its `parentPort`. */
export function createThreadChannel(thread: Worker | MessagePort): Channel {
  const send = (message: unknown) => thread.postMessage(message);
  const channel = Object.assign(new EventEmitter(), { connected: true, send });
  thread.on('message', (message: unknown) => channel.emit('message', message));
  thread.on('exit', () => {
    channel.connected = false;
    channel.emit('disconnect');
  });
  return channel;
}

/** Two ends within this process, for tests: only the build makes scripts that can be started. */
export function createLocalChannel(): [Channel, Channel] {
  const ends = [new EventEmitter(), new EventEmitter()] as const;
  const connect = (own: EventEmitter, other: EventEmitter): Channel =>
    Object.assign(own, {
      connected: true,
      send(message: unknown) {
        const copy = structuredClone(message);
        setImmediate(() => other.emit('message', copy));
      },
    });
  return [connect(ends[0], ends[1]), connect(ends[1], ends[0])];
}
