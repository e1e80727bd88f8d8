/*
 * Packs named buffers into a zip held in memory, and unpacks one into a map from name to content.
 * Unpacking refuses the whole archive with a status of 400 if one name leads out of the folder or
 * the claimed sizes are too large.
 */
import { buffer } from 'node:stream/consumers';
import { ZipFile } from 'yazl';
import { leavesFolder } from '#base/archives/entry-name.js';
import { openZip } from '#base/archives/zip-reader.js';
import { SyncError } from './sync-error.js';

const MAX_ENTRY_UNCOMPRESSED = 32 * 1024 * 1024;
const MAX_TOTAL_UNCOMPRESSED = 64 * 1024 * 1024;

export function packArchive(entries: [name: string, content: Buffer][]): Promise<Buffer> {
  const archive = new ZipFile();
  for (const [name, content] of entries) archive.addBuffer(content, name, { compressionLevel: 6 });
  archive.end();
  return buffer(archive.outputStream);
}

/** The files of an archive. A few kilobytes can claim to hold gigabytes, so sizes are judged before anything is read. */
export async function safeUnzip(archive: Buffer): Promise<Map<string, Buffer>> {
  const { entries, read } = await openZip(archive);
  let totalBytes = 0;
  for (const { name, uncompressedSize } of entries) {
    if (leavesFolder(name)) throw new SyncError(400, 'Changeset names a file outside of it');
    if (uncompressedSize > MAX_ENTRY_UNCOMPRESSED) {
      throw new SyncError(400, 'Changeset entry exceeds size limit');
    }
    totalBytes += uncompressedSize;
    // Three entries of 30 MiB each pass the check above, but the third brings the sum to 90 and is
    // refused. Exactly 64 MiB still passes.
    if (totalBytes > MAX_TOTAL_UNCOMPRESSED) throw new SyncError(400, 'Changeset exceeds total size limit');
  }
  const contents = new Map<string, Buffer>();
  for (const entry of entries) contents.set(entry.name, await read(entry));
  return contents;
}
