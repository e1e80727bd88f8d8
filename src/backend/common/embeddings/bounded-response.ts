/** The time that one response may take, from the request to the last byte of its body. */
export type ResponseDeadline = ReturnType<typeof createResponseDeadline>;

export function createResponseDeadline(
  url: string,
  timeoutMs: number,
  callerSignal: AbortSignal | null | undefined,
) {
  const request = new AbortController();
  let fail: (error: Error) => void;
  const failure = new Promise<never>((_, reject) => {
    fail = reject;
  });
  // The time may end while nobody is waiting, which must not end the process: the next `race` tells of it.
  failure.catch(() => {});

  const timer = setTimeout(
    () => stop(new Error(`Embedding model response timed out after ${timeoutMs}ms: ${url}`)),
    timeoutMs,
  );
  callerSignal?.addEventListener('abort', cancel);
  if (callerSignal?.aborted) cancel();

  function cancel() {
    const reason: unknown = callerSignal?.reason;
    stop(reason instanceof Error ? reason : new Error('Embedding acquisition was cancelled'));
  }

  function stop(error: Error) {
    end();
    fail(error);
    request.abort(error);
  }

  function end() {
    clearTimeout(timer);
    callerSignal?.removeEventListener('abort', cancel);
  }

  return {
    signal: request.signal,
    /** The task's result, unless the time is up or the caller cancels before. */
    race: <T>(task: Promise<T>): Promise<T> => Promise.race([failure, task]),
    end,
  };
}

/** The same response with a body that is counted while it is read, and that fails when the deadline passes. */
export function wrapBoundedResponse(
  response: Response,
  deadline: ResponseDeadline,
  countBytes: (byteCount: number) => void,
): Response {
  const reader = response.body!.getReader();
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      try {
        const { done, value } = await deadline.race(reader.read());
        if (done) {
          deadline.end();
          controller.close();
          return;
        }
        const byteCount: unknown = value?.byteLength;
        if (typeof byteCount !== 'number') {
          throw new Error('Embedding model response returned an invalid body chunk');
        }
        countBytes(byteCount);
        controller.enqueue(value);
      } catch (error) {
        deadline.end();
        controller.error(error);
        // The failure is told already; what the other side answers to the cancellation adds nothing.
        reader.cancel(error).catch(() => {});
      }
    },
    cancel(reason) {
      deadline.end();
      return reader.cancel(reason);
    },
  });
  const { status, statusText, headers } = response;
  return new Response(body, { status, statusText, headers });
}
