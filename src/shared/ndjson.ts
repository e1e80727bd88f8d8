/** Streams of one JSON object per line, as the chat routes answer and the interface reads them. */
export const NDJSON_TYPE = 'application/x-ndjson';

export function toNdjsonLine(event: unknown): string {
  return `${JSON.stringify(event)}\n`;
}

/** The events of a streamed answer as they arrive; a last line without its line break still counts. */
export async function* readNdjson(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let rest = '';
  try {
    for (;;) {
      const { done, value } = await reader.read();
      rest += done ? decoder.decode() : decoder.decode(value, { stream: true });
      const lines = rest.split('\n');
      rest = done ? '' : (lines.pop() ?? '');
      for (const line of lines) {
        if (line.trim() !== '') yield JSON.parse(line);
      }
      if (done) return;
    }
  } finally {
    // Leaving the loop early must also tell the sender to stop.
    await reader.cancel().catch(() => {});
  }
}
