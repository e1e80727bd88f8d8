import { buffer } from 'node:stream/consumers';
import { type Entry, fromBufferPromise } from 'yauzl';
import { ZipFile } from 'yazl';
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
  const zip = await fromBufferPromise(archive);
  const entries: Entry[] = [];
  let totalBytes = 0;
  for await (const entry of zip.eachEntry()) {
    if (entry.uncompressedSize > MAX_ENTRY_UNCOMPRESSED) {
      throw new SyncError(400, 'Changeset entry exceeds size limit');
    }
    totalBytes += entry.uncompressedSize;
    if (totalBytes > MAX_TOTAL_UNCOMPRESSED) throw new SyncError(400, 'Changeset exceeds total size limit');
    entries.push(entry);
  }
  const contents = new Map<string, Buffer>();
  for (const entry of entries) {
    // The stream ends with an error once there is more than the entry claims.
    contents.set(entry.fileName, await buffer(await zip.openReadStreamPromise(entry)));
  }
  return contents;
}
