/*
 * Converts a photo by writing it to a temporary folder of its own, running the `sips` command on
 * it and reading the result back. The dimensions are checked before the conversion and the size of
 * the output before it is loaded. The folder is removed at the end, whether the conversion worked
 * or not.
 */
import { execFile } from 'node:child_process';
import { lstat, mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { rm } from '#base/files/rename-and-remove.js';
import { assertBoundedImageDimensions } from './image-bounds.js';
import type { ImageDimensions } from './image-header.js';

export const SIPS_METADATA_TIMEOUT_MS = 5_000;
export const SIPS_CONVERSION_TIMEOUT_MS = 15_000;

const run = promisify(execFile);

/** Converts a photo to JPEG with the image tool of macOS, which works on files only. */
export async function convertWithSips(
  bytes: Uint8Array,
  options: { tempRoot: string; maxOutputBytes: number; maxInputPixels: number },
): Promise<Buffer> {
  const { tempRoot, maxOutputBytes, maxInputPixels } = options;
  // The random ending gives each call its own folder, so calls that overlap can use the same two
  // file names.
  const folder = await mkdtemp(join(tempRoot, 'kestrelbay-heic-'));
  const input = join(folder, 'input.heic');
  const output = join(folder, 'output.jpg');
  try {
    await writeFile(input, bytes, { flag: 'wx', mode: 0o600 });
    const { stdout } = await run('sips', ['-g', 'pixelWidth', '-g', 'pixelHeight', input], {
      timeout: SIPS_METADATA_TIMEOUT_MS,
      maxBuffer: 64 * 1024,
      windowsHide: true,
    });
    // Throwing here spares an oversized photo the costlier second run.
    assertBoundedImageDimensions(parseSipsDimensions(stdout), maxInputPixels);

    const format = ['-s', 'format', 'jpeg', '-s', 'formatOptions', '90'];
    await run('sips', [...format, input, '--out', output], {
      timeout: SIPS_CONVERSION_TIMEOUT_MS,
      maxBuffer: 1024 * 1024,
      windowsHide: true,
    });
    // `lstat` does not follow a symbolic link, so a link in place of the output is refused as
    // well.
    const stats = await lstat(output);
    if (!stats.isFile()) throw new Error('sips did not produce a regular output file');
    if (stats.size > maxOutputBytes) throw new Error(`Converted image exceeds ${maxOutputBytes} bytes`);
    // Without `await`, the `finally` block would start to remove the folder while the file is
    // still being read.
    return await readFile(output);
  } finally {
    // The result counts; the system empties its temporary folder by itself.
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

/** A size that the output does not name is 0. */
export function parseSipsDimensions(output: string): ImageDimensions {
  // A line `pixelWidth: 4032` gives 4032.
  const read = (key: string) => Number(new RegExp(`${key}:\\s*(\\d+)`, 'i').exec(output)?.[1] ?? 0);
  return { width: read('pixelWidth'), height: read('pixelHeight') };
}
