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
      // Comments only keep the connection open.
      for (const piece of pieces) if (piece.startsWith('data: ')) yield JSON.parse(piece.slice(6));
    }
  } finally {
    // Leaving the loop early must also tell the sender to stop.
    await reader.cancel().catch(() => {});
  }
}
