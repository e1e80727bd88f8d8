/*
 * Speaks the D-Bus protocol over a local socket, both as a caller and as a program that others
 * call. `connectToBus` logs in with a few lines of text, then cuts the incoming stream into
 * messages and hands each to `receive`. Signals go to `onSignal`, calls to `methods`, and answers
 * or errors settle the promise kept in `waiting` under the serial of the call. Everything outgoing
 * passes through `send`, which numbers it. The order is fixed: login first, then the data
 * listener, then `Hello`, whose answer needs that listener.
 */
import { connect, type Socket } from 'node:net';
import { userInfo } from 'node:os';
import { readValues, type Variant, writeValues } from './bus-values.js';

/**
 * The signature must name one type for each value, in the same order: `su` wants a text and a
 * number.
 */
export type BusAnswer = { signature: string; values: unknown[] };
export type BusMessage = { path: string; interface: string; member: string; body: unknown[] };

/** Answers a call of another program; undefined when there is no such method. */
type BusMethods = (call: BusMessage) => BusAnswer | undefined;

type BusOptions = {
  /** As the environment variable `DBUS_SESSION_BUS_ADDRESS` names it. */
  address: string;
  methods: BusMethods;
  onSignal: (signal: BusMessage) => void;
};

/**
 * Has the order of the signature `yyyyuua(yv)` with which headers are written and read; a change
 * to one needs the same change in the other.
 */
type Header = [
  byteOrder: number,
  kind: number,
  flags: number,
  version: number,
  bodyLength: number,
  serial: number,
  fields: [number, unknown][],
];

const KINDS = { call: 1, answer: 2, error: 3, signal: 4 };
const FIELDS = {
  path: 1,
  interface: 2,
  member: 3,
  errorName: 4,
  answerTo: 5,
  destination: 6,
  sender: 7,
  signature: 8,
};
/**
 * Looked up by the numbers in `FIELDS`. These begin at 1, so the first entry merely fills place 0.
 */
const FIELD_TYPES = ['', 'o', 's', 's', 's', 'u', 's', 's', 'g'];
const BUS = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

export type MessageBus = Awaited<ReturnType<typeof connectToBus>>;

/** Joins the message bus over which the programs of a Linux desktop talk to each other. */
export async function connectToBus({ address, methods, onSignal }: BusOptions) {
  const socket = connect(readSocketPath(address));
  // An icon alone is no reason for the process to go on.
  socket.unref();
  await authenticate(socket);
  // Keyed by the serial of the call, which the answer repeats in its `answerTo` field.
  const waiting = new Map<number, { resolve: (body: unknown[]) => void; reject: (error: Error) => void }>();
  let lastSerial = 0;
  let unread = Buffer.alloc(0);
  socket.on('data', (chunk) => {
    unread = Buffer.concat([unread, chunk]);
    // A chunk may end in the middle of a message or hold several. The loop takes out whole ones
    // and leaves the rest in `unread` for the next chunk.
    for (let length = messageLength(unread); length <= unread.length; length = messageLength(unread)) {
      const message = unread.subarray(0, length);
      unread = unread.subarray(length);
      receive(message);
    }
  });
  // Node throws an error event that nobody listens to. The close that follows an error is what
  // rejects the open calls.
  socket.on('error', () => {});
  socket.on('close', () => {
    for (const { reject } of waiting.values()) reject(new Error('The message bus is gone'));
  });

  function receive(bytes: Buffer): void {
    const [, kind, , , bodyLength, serial, fieldList] = readValues('yyyyuua(yv)', bytes) as Header;
    const fields = new Map(fieldList);
    const text = (field: number) => String(fields.get(field) ?? '');
    // Counted from the end, the body is found without working out the padding before it. As a
    // slice of its own it is also aligned from its own start, just as `send` wrote it.
    const body = readValues(text(FIELDS.signature), bytes.subarray(bytes.length - bodyLength));
    const message = {
      path: text(FIELDS.path),
      interface: text(FIELDS.interface),
      member: text(FIELDS.member),
      body,
    };
    if (kind === KINDS.signal) onSignal(message);
    else if (kind === KINDS.call) answer(message, serial, text(FIELDS.sender));
    else {
      const call = waiting.get(Number(fields.get(FIELDS.answerTo)));
      waiting.delete(Number(fields.get(FIELDS.answerTo)));
      // An error may bring a message as its first value; without one its name becomes the text of
      // the rejection.
      if (kind === KINDS.answer) call?.resolve(body);
      else call?.reject(new Error(String(body[0] ?? text(FIELDS.errorName))));
    }
  }

  function answer(call: BusMessage, answerTo: number, destination: string): void {
    const result = methods(call);
    // The caller always gets a reply, or its promise would wait for ever when `methods` knows
    // nothing of the call.
    if (result) send(KINDS.answer, { answerTo, destination }, result);
    else send(KINDS.error, { answerTo, destination, errorName: 'org.freedesktop.DBus.Error.UnknownMethod' });
  }

  function send(
    kind: number,
    fields: Partial<Record<keyof typeof FIELDS, unknown>>,
    { signature, values }: BusAnswer = { signature: '', values: [] },
  ): number {
    const body = writeValues(signature, values);
    // Turns the names into field numbers and wraps each value in a variant of the type that field
    // demands. Without content there is no signature field either.
    const fieldList = Object.entries({ ...fields, ...(signature && { signature }) }).map(([name, value]) => {
      const field = FIELDS[name as keyof typeof FIELDS];
      return [field, { signature: FIELD_TYPES[field]!, value } satisfies Variant];
    });
    // Counts from 1, since the protocol does not allow a serial of 0.
    const serial = ++lastSerial;
    const littleEndian = 'l'.charCodeAt(0);
    const header = writeValues('yyyyuua(yv)', [littleEndian, kind, 0, 1, body.length, serial, fieldList]);
    // The padding lies between header and body and belongs to neither length.
    socket.write(Buffer.concat([header, Buffer.alloc(paddingAfter(header.length)), body]));
    return serial;
  }

  function call(
    target: { destination: string; path: string; interface: string },
    member: string,
    content?: BusAnswer,
  ): Promise<unknown[]> {
    const serial = send(KINDS.call, { ...target, member }, content);
    // Registered in the same turn as the write, so the answer cannot come in before somebody waits
    // for it.
    return new Promise((resolve, reject) => waiting.set(serial, { resolve, reject }));
  }

  // The bus expects `Hello` before any other call and answers with the unique name of this
  // connection.
  const [ownName] = await call(BUS, 'Hello');
  return {
    ownName: String(ownName),
    call,
    // Nobody answers a signal, so its serial is dropped instead of being kept in `waiting`.
    emit: (source: { path: string; interface: string }, member: string, content?: BusAnswer) =>
      void send(KINDS.signal, { ...source, member }, content),
    /** Signals arrive only once they are asked for. */
    subscribe: (rule: string) => call(BUS, 'AddMatch', { signature: 's', values: [rule] }),
    // Calls still open are rejected by the close event.
    close: () => void socket.destroy(),
  };
}

function readSocketPath(address: string): string {
  // Takes the first local address and stops at a comma or semicolon: `unix:path=/tmp/bus,guid=1`
  // gives `/tmp/bus`. For an abstract socket Linux wants a zero byte in front of the name.
  const [, kind, path] = /unix:(path|abstract)=([^,;]+)/.exec(address) ?? [];
  if (!path) throw new Error('The message bus has no local address');
  return kind === 'abstract' ? `\0${decodeURIComponent(path)}` : decodeURIComponent(path);
}

/** The bus asks the system who is at the other end of the socket, and compares. */
async function authenticate(socket: Socket): Promise<void> {
  // The protocol wants the digits of the account number as hexadecimal text: 1000 becomes
  // `31303030`.
  const account = Buffer.from(String(userInfo().uid)).toString('hex');
  socket.write(`\0AUTH EXTERNAL ${account}\r\n`);
  const reply = await new Promise<string>((resolve, reject) => {
    socket.once('data', (bytes) => resolve(bytes.toString()));
    socket.once('error', reject);
  });
  if (!reply.startsWith('OK')) throw new Error('The message bus refuses this account');
  // From here on both sides send binary messages instead of lines.
  socket.write('BEGIN\r\n');
}

/** Endless while not even the lengths have arrived. */
function messageLength(bytes: Buffer): number {
  if (bytes.length < 16) return Number.POSITIVE_INFINITY;
  // The first 16 bytes end with the length of the field list, at 12, while that of the body stands
  // at 4. With 45 bytes of fields and a body of 10, the header has 61, the padding 3 and the
  // message 74.
  const headerLength = 16 + bytes.readUInt32LE(12);
  return headerLength + paddingAfter(headerLength) + bytes.readUInt32LE(4);
}

/** The content begins at a multiple of eight bytes. */
function paddingAfter(headerLength: number): number {
  // Gives 0 to 7: 61 needs 3 more bytes to reach 64, and 64 needs none.
  return -headerLength & 7;
}
