const DIRECTORY_ENTRY = 0x02014b50;
const ENTRY_LENGTH = 46;
const LOCAL_LENGTH = 30;
const DEFLATED = 8;
const CHATS = /(?:^|\/)conversations(?:-\d+)?\.json$/;

/**
 * How the conversations in a ZIP begin, by the part of it that lists its files: some exports hold nothing else that would tell
 * whose they are. Empty where there are none, or none that can be read.
 */
export async function readArchivedChats(
  archive: File,
  listing: ArrayBuffer,
  length: number,
): Promise<string> {
  const entry = findChats(new DataView(listing));
  if (!entry) return '';
  const local = new DataView(await archive.slice(entry.start, entry.start + LOCAL_LENGTH).arrayBuffer());
  if (local.byteLength < LOCAL_LENGTH) return '';
  const start = entry.start + LOCAL_LENGTH + local.getUint16(26, true) + local.getUint16(28, true);
  const packed = archive.slice(start, start + entry.length).stream();
  const content = entry.isDeflated ? packed.pipeThrough(new DecompressionStream('deflate-raw')) : packed;
  return readStart(content, length);
}

function findChats(listing: DataView) {
  const last = listing.byteLength - ENTRY_LENGTH;
  for (let at = 0; at <= last; at++) {
    if (listing.getUint32(at, true) !== DIRECTORY_ENTRY) continue;
    const nameLength = Math.min(listing.getUint16(at + 28, true), last - at);
    const name = new TextDecoder().decode(new Uint8Array(listing.buffer, at + ENTRY_LENGTH, nameLength));
    if (!CHATS.test(name)) continue;
    return {
      isDeflated: listing.getUint16(at + 10, true) === DEFLATED,
      length: listing.getUint32(at + 20, true),
      start: listing.getUint32(at + 42, true),
    };
  }
  return undefined;
}

async function readStart(content: ReadableStream<Uint8Array<ArrayBuffer>>, length: number): Promise<string> {
  const reader = content.getReader();
  const decoder = new TextDecoder();
  let text = '';
  try {
    while (text.length < length) {
      const { done, value } = await reader.read();
      if (done) break;
      text += decoder.decode(value, { stream: true });
    }
  } catch {
    // The import tells what is wrong with the file.
  }
  await reader.cancel().catch(() => {});
  return text;
}
