import { createWorkSlices } from '#base/processes/work-slices.js';
import { sha256 } from '../sync-envelope.js';

/** Enough for the phone to see whether it has the same. */
export function shortHash(content: string | Uint8Array): string {
  return sha256(content).slice(0, 16);
}

export type Payloads = ReturnType<typeof createPayloads>;

/** What the phone has asked for in full, by its key, as far as one answer may grow. It asks again for the rest. */
export function createPayloads(maxBytes: number) {
  const bootstrap: Record<string, unknown> = {};
  let bytesLeft = maxBytes;

  function put(key: string, payload: unknown, bytes: number): void {
    bootstrap[key] = payload;
    bytesLeft -= bytes;
  }

  /** The first one goes whatever its size, or it would never reach the phone. */
  function add(key: string, payload: unknown): void {
    const bytes = jsonBytes(payload);
    if (bytes <= bytesLeft || Object.keys(bootstrap).length === 0) put(key, payload, bytes);
  }

  /** For what may go without its oldest parts. Left out when nothing else makes it fit. */
  async function addNewest<Item>(
    key: string,
    items: Item[],
    build: (items: Item[]) => object,
    { isWorthless = false }: { /** Without any part it says nothing. */ isWorthless?: boolean } = {},
  ): Promise<void> {
    const slices = createWorkSlices();
    const sizes: number[] = [];
    for (const item of items) {
      // With the comma.
      sizes.push(jsonBytes(item) + 1);
      if (slices.isOver()) await slices.next();
    }
    let start = 0;
    let bytes = sizes.reduce((sum, size) => sum + size, jsonBytes(build([])));
    while (bytes > bytesLeft && start < items.length) {
      const dropped = Math.ceil((items.length - start) / 10);
      for (const size of sizes.slice(start, start + dropped)) bytes -= size;
      start += dropped;
    }
    const kept = items.slice(start);
    if (bytes <= bytesLeft && !(isWorthless && kept.length === 0)) put(key, build(kept), bytes);
  }

  return { bootstrap, add, addNewest };
}

function jsonBytes(value: unknown): number {
  return Buffer.byteLength(JSON.stringify(value));
}
