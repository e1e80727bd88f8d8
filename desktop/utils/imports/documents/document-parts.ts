import { openZip } from '#base/archives/zip-reader.js';

/** The longest books have a few megabytes of text; a few kilobytes of archive can claim gigabytes. */
const MAX_TEXT_BYTES = 64 * 2 ** 20;

export type DocumentParts = {
  names: string[];
  /** Null when there is none of this name. Rejects once all that was read takes more memory than any document needs. */
  read(name: string): Promise<string | null>;
  /** Must be called in the end. */
  close(): Promise<void>;
};

/** The texts inside a document that is an archive of them, as office programs write it. */
export async function openDocumentParts(source: string | Buffer): Promise<DocumentParts> {
  const archive = await openZip(source);
  const entries = new Map(archive.entries.map((entry) => [entry.name, entry]));
  let bytesLeft = MAX_TEXT_BYTES;
  return {
    names: [...entries.keys()],
    async read(name) {
      const entry = entries.get(name);
      if (!entry) return null;
      bytesLeft -= entry.uncompressedSize;
      if (bytesLeft < 0) throw new Error('The document is too large to read.');
      return String(await archive.read(entry));
    },
    close: archive.close,
  };
}
