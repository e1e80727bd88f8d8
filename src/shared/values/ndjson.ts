/** Streams of one JSON object per line, as the chat routes answer and the interface reads them. */
export const NDJSON_TYPE = 'application/x-ndjson';

export function toNdjsonLine(event: unknown): string {
  return `${JSON.stringify(event)}\n`;
}

/** The events of a streamed answer as they arrive; a last line without its line break still counts. */
export async function* readNdjson(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  // A long line comes in many pieces, which are joined only when it ends.
  let pieces: string[] = [];
  try {
    for (;;) {
      const { done, value } = await reader.read();
      const text = done ? decoder.decode() : decoder.decode(value, { stream: true });
      pieces.push(text);
      if (!done && !text.includes('\n')) continue;
      const lines = pieces.join('').split('\n');
      pieces = done ? [] : [lines.pop() ?? ''];
      for (const line of lines) {
        const event = parseLine(line);
        if (event !== undefined) yield event;
      }
      if (done) return;
    }
  } finally {
    // Leaving the loop early must also tell the sender to stop.
    await reader.cancel().catch(() => {});
  }
}

/** Undefined for a line that is blank or damaged: one lost event is better than a lost answer. */
function parseLine(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
