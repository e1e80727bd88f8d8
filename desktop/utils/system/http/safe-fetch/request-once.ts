/*
 * Sends one GET to an address that has already been approved and reads the answer within a byte
 * limit. Opening the response and reading its body are separate steps, so a redirect or a declared
 * oversize is settled from the headers alone. Failures of the connection or stream become errors
 * with fixed texts, and the caller decides whether to follow a redirect.
 */
import type { ClientRequest, IncomingHttpHeaders, IncomingMessage } from 'node:http';
import type { RequestOptions } from 'node:https';
import { isIP } from 'node:net';
import type { Destination } from './destination.js';
import { SafeFetchError } from './safe-fetch-error.js';

export type SendRequest = (
  options: RequestOptions,
  onResponse: (response: IncomingMessage) => void,
) => ClientRequest;

type Hop =
  { location: string | undefined } | { statusCode: number; headers: Record<string, string>; body: Buffer };

type HopOptions = {
  url: URL;
  destination: Destination;
  headers: Record<string, string>;
  maxBytes: number;
  signal: AbortSignal;
  send: SendRequest;
};

/**
 * Other codes in the 300s, such as 304, count as ordinary answers.
 */
const REDIRECT_CODES = [301, 302, 303, 307, 308];

const SAFE_RESPONSE_HEADERS = ['content-type', 'content-length', 'content-encoding', 'etag', 'last-modified'];
const MAX_HEADER_LENGTH = 512;

/** One request to an approved address: a redirect's target, or the whole answer. */
export async function requestOnce(options: HopOptions): Promise<Hop> {
  const { maxBytes } = options;
  const response = await openResponse(options);
  const statusCode = response.statusCode ?? 0;
  if (REDIRECT_CODES.includes(statusCode)) {
    // The body of a redirect is not read, so the connection is dropped at once.
    response.destroy();
    return { location: response.headers.location };
  }
  // Without a declared length this compares NaN, which is false, and the counting in `readBody`
  // decides.
  if (Number(response.headers['content-length']) > maxBytes) {
    response.destroy();
    throw tooLarge();
  }
  try {
    const body = await readBody(response, maxBytes);
    return { statusCode, headers: boundedHeaders(response.headers), body };
  } catch (error) {
    // The refusal for size comes from the same `try` and must keep its own code.
    if (error instanceof SafeFetchError) throw error;
    throw new SafeFetchError('TRANSPORT_ERROR', 'Response stream failed');
  }
}

function openResponse({ url, destination, headers, signal, send }: HopOptions): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const { address, family, hostname } = destination;
    let request: ClientRequest;
    try {
      request = send(
        {
          method: 'GET',
          // Not the name: a second lookup could give another address than the one that was approved.
          host: address,
          family,
          port: url.port || (url.protocol === 'https:' ? 443 : 80),
          path: url.pathname + url.search,
          headers: { ...headers, Host: url.host },
          agent: false,
          signal,
          // The certificate must be for the name, though the connection goes to the address.
          ...(url.protocol === 'https:' && !isIP(hostname) && { servername: hostname }),
        },
        resolve,
      );
    } catch {
      // Node throws at once for some bad options, such as a header name with a space.
      reject(new SafeFetchError('TRANSPORT_ERROR', 'Connection could not be created'));
      return;
    }
    // Once a response has resolved the promise, a later rejection here has no effect.
    request.on('error', () => reject(new SafeFetchError('TRANSPORT_ERROR', 'Connection failed')));
    request.end();
  });
}

async function readBody(response: IncomingMessage, maxBytes: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of response) {
    // Counted before the chunk is kept, so the list never holds more than `maxBytes`.
    length += chunk.length;
    // Leaving the loop closes the connection.
    if (length > maxBytes) throw tooLarge();
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function boundedHeaders(headers: IncomingHttpHeaders): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers)
      .filter(([name]) => SAFE_RESPONSE_HEADERS.includes(name.toLowerCase()))
      .map(([name, value]) => [
        name.toLowerCase(),
        [value ?? ''].flat().join(', ').slice(0, MAX_HEADER_LENGTH),
      ]),
  );
}

function tooLarge(): SafeFetchError {
  return new SafeFetchError('BODY_TOO_LARGE', 'Response exceeds the allowed size');
}
