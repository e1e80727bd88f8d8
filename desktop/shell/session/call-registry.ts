/*
 * Keeps one handler for each channel: the main process registers them through `calls`, and
 * `dispatch` finds the one for an incoming call and resolves with its result.
 */
import type { ShellCallEvent, ShellCallRegistry } from '../desktop-shell.js';

type Handler = Parameters<ShellCallRegistry['handle']>[1];

/** The channels that the main process answers. */
export function createCallRegistry() {
  const handlers = new Map<string, Handler>();

  const calls: ShellCallRegistry = {
    handle(channel, handler) {
      // A second handler would silently replace the first.
      if (handlers.has(channel)) throw new Error(`Channel ${channel} is handled already`);
      handlers.set(channel, handler);
    },
  };

  // Being async, it turns an unknown channel or a handler that throws into a rejected promise.
  async function dispatch(channel: string, event: ShellCallEvent, args: unknown[]): Promise<unknown> {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`Nothing answers the channel ${channel}`);
    return handler(event, ...args);
  }

  return { calls, dispatch };
}
