import {
  appendFileSync,
  closeSync,
  openSync,
  readSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';

export const DEFAULT_MAX_BYTES = 32 * 1024 * 1024;
export const DEFAULT_TAIL_BYTES = 1024 * 1024;

const WRITES_BETWEEN_SIZE_READS = 500;

/** A text file that keeps below a size: when it is full, its end moves to `<path>.1` and it starts empty. */
export function createRotatingFile(options: { path: string; maxBytes: number; tailBytes: number }) {
  const { path, maxBytes, tailBytes } = options;
  let knownSize: number | null = null;
  let writes = 0;

  /** Throws when the line cannot be written. */
  function append(line: string): void {
    if (knownSize === null || writes >= WRITES_BETWEEN_SIZE_READS) {
      knownSize = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
      writes = 0;
    }
    const lineBytes = Buffer.byteLength(line);
    if (knownSize + lineBytes > maxBytes) {
      rotate();
      knownSize = 0;
      writes = 0;
    }
    appendFileSync(path, line);
    knownSize += lineBytes;
    writes += 1;
  }

  function rotate(): void {
    try {
      writeFileSync(`${path}.1`, readTail());
      truncateSync(path);
    } catch {
      // Logging goes on into the same file; the next look at its size tries again.
    }
  }

  function readTail(): Buffer {
    const { size } = statSync(path);
    const tail = Buffer.alloc(Math.min(size, tailBytes));
    const file = openSync(path, 'r');
    try {
      const bytesRead = readSync(file, tail, 0, tail.length, size - tail.length);
      return tail.subarray(0, bytesRead);
    } finally {
      closeSync(file);
    }
  }

  return { append };
}
