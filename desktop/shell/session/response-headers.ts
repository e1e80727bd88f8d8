/*
 * Wraps one response's `writeHead`, so that a callback sees the headers set earlier together with
 * those passed at the last moment.
 */
import type { ServerResponse } from 'node:http';
import { isRecord } from '#shared/values/unknown-values.js';

type Headers = Record<string, string[]>;

/** Lets `change` replace an answer's headers just before they are sent, however the server writes them. */
export function changeResponseHeaders(response: ServerResponse, change: (headers: Headers) => Headers): void {
  const writeHead = response.writeHead;
  response.writeHead = (status: number, ...rest: unknown[]) => {
    // Put back first, so that the change runs once for an answer.
    response.writeHead = writeHead;
    const written = rest.at(-1);
    if (isRecord(written)) {
      for (const [name, value] of Object.entries(written)) response.setHeader(name, value as string);
    }
    apply(response, change);
    if (typeof rest[0] === 'string') response.statusMessage = rest[0];
    return writeHead.call(response, status);
  };
}

function apply(response: ServerResponse, change: (headers: Headers) => Headers): void {
  const before: Headers = {};
  for (const [name, value] of Object.entries(response.getHeaders())) {
    before[name] = Array.isArray(value) ? value : [String(value)];
  }
  const after = change(before);
  // The same object means no change, so a callback has to return a new one instead of editing
  // `before`.
  if (after === before) return;
  // Names that the callback left out must disappear, and `setHeader` alone would keep them.
  for (const name of Object.keys(before)) response.removeHeader(name);
  for (const [name, values] of Object.entries(after)) {
    response.setHeader(name, values.length === 1 ? values[0]! : values);
  }
}
