/** The JSON events of an answer to a request that the browser's own event source cannot make. */
export async function* readServerSentEvents(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let rest = '';
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      const pieces = (rest + decoder.decode(value, { stream: true })).split('\n\n');
      rest = pieces.pop() ?? '';
      yield* pieces.flatMap(readPiece);
    }
  } finally {
    // Leaving the loop early must also tell the sender to stop.
    await reader.cancel().catch(() => {});
  }
}

/** Nothing for comments, which only keep the connection open, and for what is no JSON. */
function readPiece(piece: string): unknown[] {
  if (!piece.startsWith('data: ')) return [];
  try {
    return [JSON.parse(piece.slice(6))];
  } catch {
    return [];
  }
}
