import type { ShellCallEvent, ShellCallRegistry, ShellWindow } from '../shell/desktop-shell.js';
import { isTrustedRendererUrl } from './trusted-url.js';

type CallHandler = (event: ShellCallEvent, ...args: unknown[]) => unknown;

/** True only for the current top frame of the trusted window, and only while it shows the trusted address. */
function isTrustedIpcSender(
  event: ShellCallEvent,
  trustedWindow: ShellWindow | null,
  trustedUrl: string | null,
): boolean {
  try {
    // Read at once: the frame is lost as soon as it navigates.
    const { sender, senderFrame } = event;
    return (
      trustedWindow !== null &&
      !trustedWindow.isDestroyed() &&
      sender === trustedWindow.page &&
      !sender.isDestroyed() &&
      senderFrame !== null &&
      senderFrame === sender.mainFrame &&
      !senderFrame.detached &&
      isTrustedRendererUrl(senderFrame.url, trustedUrl)
    );
  } catch {
    return false;
  }
}

/** Registers a call that only the trusted window's page may make. Window and address are resolved at each call. */
export function registerTrustedIpcHandle(options: {
  calls: ShellCallRegistry;
  channel: string;
  getTrustedWindow: () => ShellWindow | null;
  /** Null while no address is to be trusted. */
  getTrustedUrl: () => string | null;
  handler: CallHandler;
}): void {
  const { calls, channel, getTrustedWindow, getTrustedUrl, handler } = options;
  if (!channel) throw new TypeError('A non-empty IPC channel is required');

  calls.handle(channel, (event, ...args) => {
    if (!isTrusted(event)) throw new Error('IPC request denied');
    return handler(event, ...args);
  });

  function isTrusted(event: ShellCallEvent): boolean {
    try {
      return isTrustedIpcSender(event, getTrustedWindow(), getTrustedUrl());
    } catch {
      return false;
    }
  }
}
