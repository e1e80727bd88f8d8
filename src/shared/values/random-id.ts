const URL_SAFE = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_';

/** Random characters that may stand in an address or a file name. */
export function randomId(length: number): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(length)), (byte) => URL_SAFE[byte % 64]).join('');
}

export function newThreadId(): string {
  return `thread-${randomId(8)}`;
}
