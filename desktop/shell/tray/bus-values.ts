/** A value that brings its own type along. */
export type Variant = { signature: string; value: unknown };

/**
 * Besides telling how many bytes to read, each size serves as the alignment in `alignmentOf` and
 * as the width that `write` hands to `writeNumber`. A wrong size would therefore shift everything
 * that follows the value.
 */
const NUMBERS: Record<string, { size: number; read: (bytes: Buffer, offset: number) => number | bigint }> = {
  y: { size: 1, read: (bytes, offset) => bytes.readUInt8(offset) },
  n: { size: 2, read: (bytes, offset) => bytes.readInt16LE(offset) },
  q: { size: 2, read: (bytes, offset) => bytes.readUInt16LE(offset) },
  i: { size: 4, read: (bytes, offset) => bytes.readInt32LE(offset) },
  u: { size: 4, read: (bytes, offset) => bytes.readUInt32LE(offset) },
  b: { size: 4, read: (bytes, offset) => bytes.readUInt32LE(offset) },
  h: { size: 4, read: (bytes, offset) => bytes.readUInt32LE(offset) },
  x: { size: 8, read: (bytes, offset) => bytes.readBigInt64LE(offset) },
  t: { size: 8, read: (bytes, offset) => bytes.readBigUInt64LE(offset) },
  d: { size: 8, read: (bytes, offset) => bytes.readDoubleLE(offset) },
};

/**
 * Writes values as the desktop's message bus reads them. A signature names their types: `s` a text, `as` a list of
 * texts, `(si)` a text and a number, `a{sv}` a table of variants. Of the numbers it writes those of up to four bytes.
 */
export function writeValues(signature: string, values: unknown[]): Buffer {
  const bytes: number[] = [];
  for (const [index, type] of splitTypes(signature).entries()) write(type, values[index]);
  return Buffer.from(bytes);

  function write(type: string, value: unknown): void {
    // Every value first moves to its own alignment, counted from the start of `bytes`. That is why
    // a message body, written apart from its header, has to begin at a multiple of eight.
    align(type);
    if (type === 's' || type === 'o') writeText(String(value), 4);
    else if (type === 'g') writeText(String(value), 1);
    else if (type === 'v') writeVariant(value as Variant);
    else if (type.startsWith('a')) writeList(type.slice(1), value as unknown[]);
    else if (type.length > 1) {
      // Structs and table entries take the same way: the brackets are cut off and the members
      // follow one another, so `{sv}` wants a pair of key and variant.
      for (const [index, member] of splitTypes(type.slice(1, -1)).entries()) {
        write(member, (value as unknown[])[index]);
      }
    } else writeNumber(Number(value), NUMBERS[type]!.size);
  }

  function align(type: string): void {
    while (bytes.length % alignmentOf(type) !== 0) bytes.push(0);
  }

  function writeNumber(value: number, size: number): void {
    // The lowest byte goes first: 258 in four bytes becomes 2, 1, 0, 0.
    for (let shift = 0; shift < size * 8; shift += 8) bytes.push((value >> shift) & 0xff);
  }

  function writeText(text: string, lengthSize: number): void {
    const content = Buffer.from(text);
    // The length counts bytes, not characters, so `é` counts as two. The closing zero is written
    // but not counted.
    writeNumber(content.length, lengthSize);
    bytes.push(...content, 0);
  }

  function writeVariant({ signature: inner, value }: Variant): void {
    writeText(inner, 1);
    write(inner, value);
  }

  function writeList(type: string, values: unknown[]): void {
    // The length is known only after the elements are written, so four zeros hold its place until
    // then. Padding before the first element is not part of it: `a(si)` at the start has its
    // length in bytes 0 to 3, padding up to 7, and counts from byte 8. An empty list gets that
    // padding too.
    const lengthAt = bytes.length;
    bytes.push(0, 0, 0, 0);
    align(type);
    const start = bytes.length;
    for (const value of values) write(type, value);
    const length = Buffer.alloc(4);
    length.writeUInt32LE(bytes.length - start);
    bytes.splice(lengthAt, 4, ...length);
  }
}

/** The other way round; variants come as their plain values. */
export function readValues(signature: string, bytes: Buffer): unknown[] {
  let offset = 0;
  // The order counts, since every read moves the shared `offset` on to where the next value
  // begins.
  return splitTypes(signature).map(read);

  function read(type: string): unknown {
    align(type);
    if (type === 's' || type === 'o') return readText(readNumber('u'));
    if (type === 'g') return readText(readNumber('y'));
    // The inner read yields the signature the variant carries, the outer one the value of that
    // type right behind it.
    if (type === 'v') return read(String(read('g')));
    if (type.startsWith('a')) return readList(type.slice(1));
    // Structs and table entries both come as arrays, so `a{sv}` yields pairs that fit `new Map` or
    // `Object.fromEntries`.
    if (type.length > 1) return splitTypes(type.slice(1, -1)).map(read);
    const number = readNumber(type);
    return type === 'b' ? number === 1 : number;
  }

  function align(type: string): void {
    offset = Math.ceil(offset / alignmentOf(type)) * alignmentOf(type);
  }

  function readNumber(type: string): number {
    const { size, read: readAt } = NUMBERS[type]!;
    const number = readAt(bytes, offset);
    offset += size;
    // `x` and `t` are read as bigints and become plain numbers here, exact up to 2^53.
    return Number(number);
  }

  function readText(length: number): string {
    const text = bytes.toString('utf8', offset, offset + length);
    offset += length + 1;
    return text;
  }

  function readList(type: string): unknown[] {
    const length = readNumber('u');
    align(type);
    // The end is taken after the alignment because the length leaves out the padding. It is a
    // count of bytes, not of elements, so the loop reads until `offset` gets there.
    const end = offset + length;
    const values: unknown[] = [];
    while (offset < end) values.push(read(type));
    return values;
  }
}

function splitTypes(signature: string): string[] {
  const types: string[] = [];
  // Each round cuts off the type found last: `yyyyuua(yv)` gives four `y`, two `u` and `a(yv)`.
  for (let rest = signature; rest !== ''; rest = rest.slice(types.at(-1)!.length))
    types.push(firstType(rest));
  return types;
}

function firstType(signature: string): string {
  // A list takes its element type along, however deep: `a{sv}av` yields `a{sv}` and leaves `av`.
  if (signature.startsWith('a')) return `a${firstType(signature.slice(1))}`;
  let depth = 0;
  for (const [index, character] of [...signature].entries()) {
    if ('({'.includes(character)) depth += 1;
    if (')}'.includes(character)) depth -= 1;
    if (depth === 0) return signature.slice(0, index + 1);
  }
  // Reached when a bracket is never closed or nothing follows an `a`.
  throw new Error(`Not a signature: ${signature}`);
}

function alignmentOf(type: string): number {
  if (type === 'g' || type === 'v') return 1;
  // Texts and lists start with a length of four bytes and are aligned to it. What is neither here
  // nor in `NUMBERS` is a bracketed type, which begins at a multiple of eight.
  if (/^[soa]/.test(type)) return 4;
  return NUMBERS[type]?.size ?? 8;
}
