/*
 * Downloads an archive of known size over HTTPS into a file and returns the byte count with the
 * SHA-256 of what arrived. Redirects are followed by hand, so that each address is checked before
 * it is requested. The final response then streams through a generator that counts, limits and
 * hashes the chunks on their way to the file. The hash is only returned here; comparing it is up
 * to the caller.
 */
import { createHash } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { get as httpsGet, type RequestOptions } from 'node:https';
import { pipeline } from 'node:stream/promises';
import { fillFile } from '#base/files/fill-file.js';
import { recordOf } from '#shared/values/unknown-values.js';

export type HttpsGet = (
  url: URL,
  options: RequestOptions,
  onResponse: (response: IncomingMessage) => void,
) => ReturnType<typeof httpsGet>;

type FetchOptions = {
  url: string;
  target: string;
  hosts: readonly string[];
  /** In bytes. */
  expectedSize: number;
  /**
   * Receives the running total, not the size of the latest chunk.
   */
  onProgress(received: number): void;
  get?: HttpsGet;
  signal?: AbortSignal;
};

type Connection = { get: HttpsGet; signal?: AbortSignal };

const BROKEN_OFF = 'The connection broke off before all was there. Start the download again.';
const MAX_REDIRECTS = 6;
/**
 * One minute without traffic on the socket, not a limit for the whole download.
 */
const MAX_SILENCE_MS = 60_000;

/** Stores what will run as a program, so each step of the way there must be to a host that is known. */
export async function fetchArchive({
  url,
  target,
  hosts,
  expectedSize,
  onProgress,
  get = httpsGet,
  signal,
}: FetchOptions): Promise<{ received: number; sha256: string }> {
  const response = await followRedirects(url, hosts, { get, signal });
  // A missing header becomes NaN and skips the check below; the count in measure then remains as
  // the limit.
  const declaredSize = Number(response.headers['content-length']);
  if (declaredSize && declaredSize !== expectedSize) {
    response.destroy();
    throw new Error(
      `Vision runtime download refused: server declared ${declaredSize} bytes, expected ${expectedSize}.`,
    );
  }

  const hash = createHash('sha256');
  let received = 0;
  async function* measure(chunks: AsyncIterable<Buffer>) {
    for await (const chunk of chunks) {
      received += chunk.length;
      // Checked before the chunk is passed on, so no more than expectedSize bytes reach the file.
      if (received > expectedSize) {
        throw new Error('Vision runtime download refused: transfer exceeded the expected size.');
      }
      hash.update(chunk);
      onProgress(received);
      yield chunk;
    }
  }
  await fillFile(target, (file) => pipeline(response, measure, file, { signal })).catch((error: unknown) => {
    // Only a reset that came from the response itself becomes the advice to start again. Errors of
    // the file, an abort or the size limit pass through unchanged.
    throw response.errored === error && recordOf(error).code === 'ECONNRESET' ? new Error(BROKEN_OFF) : error;
  });
  return { received, sha256: hash.digest('hex') };
}

async function followRedirects(
  start: string,
  hosts: readonly string[],
  connection: Connection,
): Promise<IncomingMessage> {
  let address = start;
  // Six redirects mean up to seven requests, as the first address counts as round zero.
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects += 1) {
    const url = assertAllowedRuntimeUrl(address, hosts);
    const response = await request(url, connection);
    const { statusCode = 0, headers } = response;
    if (statusCode === 200) return response;
    response.destroy();
    if (statusCode < 300 || statusCode > 399 || !headers.location) {
      throw new Error(`HTTP ${statusCode} for ${url.host}`);
    }
    address = URL.canParse(headers.location, url) ? new URL(headers.location, url).href : headers.location;
  }
  throw new Error('Too many redirects');
}

function assertAllowedRuntimeUrl(address: string, hosts: readonly string[]): URL {
  if (!URL.canParse(address)) throw new Error('Vision runtime download URL is not a valid URL.');
  const url = new URL(address);
  const refuse = (reason: string) => new Error(`Vision runtime download refused: ${reason}.`);
  if (url.protocol !== 'https:') throw refuse(`${url.protocol} is not https`);
  if (url.username || url.password) throw refuse('URL carries credentials');
  // The whole name must match: files.test.evil.test does not pass for files.test.
  if (!hosts.includes(url.hostname)) throw refuse(`unexpected host ${url.hostname}`);
  return url;
}

function request(url: URL, { get, signal }: Connection): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    // Holds the request first and the response once there is one. Node only reports a timeout and
    // leaves the connection open, so whichever is current has to be destroyed; the error then
    // reaches either this promise or the stream that reads the body.
    let transfer: { destroy(error: Error): unknown } = get(
      url,
      { headers: { 'User-Agent': 'Kestrelbay' }, timeout: MAX_SILENCE_MS, signal },
      (response) => {
        transfer = response;
        resolve(response);
      },
    )
      .on('error', reject)
      // Nobody could start a download anew that never ends.
      .on('timeout', () => transfer.destroy(new Error('The vision runtime download came to a halt.')));
  });
}
