/**
 * What the store tells its log, always on standard error: the built-in MCP server runs in the same process and speaks
 * its protocol on standard output.
 */
export const storeLog = {
  /** Only for developers, like the rest of their log. */
  info(message: string): void {
    if (process.env.KESTRELBAY_DEV_LOGS === 'true') console.error(`[MemoryManager] ${message}`);
  },
  warn: (message: string, error?: unknown) => report(console.warn, message, error),
  error: (message: string, error?: unknown) => report(console.error, message, error),
};

function report(write: (...parts: unknown[]) => void, message: string, error: unknown) {
  const text = `[MemoryManager] ${message}`;
  if (error === undefined) write(text);
  else write(text, error);
}
