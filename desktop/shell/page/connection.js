import { listening } from './events.js';

// The page may replace its own `fetch` later, for example to add to the calls of its API.
const send = window.fetch.bind(window);

/** Posts to the shell; gives the parsed answer, or null for one without content. */
async function post(path, body) {
  const response = await send(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  return response.status === 204 ? null : response.json();
}

/** Calls a channel of the main process, once the page can hear what the call sets off there. */
export async function call(channel, args) {
  await listening;
  const { result, error } = await post('/shell/call', { channel, args });
  if (error !== undefined) throw new Error(error);
  return result;
}

let lastReport = Promise.resolve();

/**
 * Tells the shell what happened in the page, one after the other, since old news must not overtake new. Nobody waits
 * for it: an application that has ended needs no news.
 */
export function report(kind, details) {
  lastReport = lastReport.then(() => post('/shell/report', { kind, ...details })).catch(() => {});
}

/** Callbacks by channel. */
export function createSubscriptions() {
  const callbacks = new Map();

  function subscribe(channel, callback) {
    // An object of its own, so that a callback subscribed twice is also dropped twice.
    const subscription = { callback };
    callbacks.set(channel, [...(callbacks.get(channel) ?? []), subscription]);
    return () => {
      const left = (callbacks.get(channel) ?? []).filter((other) => other !== subscription);
      callbacks.set(channel, left);
    };
  }

  function emit(channel, payload) {
    for (const { callback } of callbacks.get(channel) ?? []) {
      try {
        callback(...payload);
      } catch (error) {
        console.error(error);
      }
    }
  }

  return { subscribe, emit, removeAll: (channel) => callbacks.delete(channel) };
}
