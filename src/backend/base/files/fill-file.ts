import { once } from 'node:events';
import { createWriteStream, type WriteStream } from 'node:fs';

/**
 * Has `fill` write a file, as by `pipeline`. By the time this ends, the file is closed: one that is still being opened when
 * `fill` fails would outlive whoever removes it.
 */
export async function fillFile(
  path: string,
  fill: (file: WriteStream) => Promise<void>,
  options?: Parameters<typeof createWriteStream>[1],
): Promise<void> {
  const file = createWriteStream(path, options);
  try {
    await fill(file);
  } finally {
    file.destroy();
    if (!file.closed) await once(file, 'close');
  }
}
