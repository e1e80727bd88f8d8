import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { MAX_RESULT_LENGTH } from './preview-document.js';

declare global {
  /** The latest result as text, for code of the page that knows no bridge. */
  var __gameResult: string | null | undefined;
}

export type SandboxBridge = ReturnType<typeof createSandboxBridge>;

type SandboxRegistration = {
  source: MessageEventSource;
  onResult: (result: unknown) => void;
  /** The frame sends more than it may. Unless it is taken away, it can bring the page to a standstill. */
  onMisuse: () => void;
  /** This browser could not have kept the page from reaching out, so nothing of it has run. */
  onUnconfined?: () => void;
};

/**
 * Hears what previews report. Each has a channel of its own for it, which the document's first script opens before
 * anything else runs there.
 */
export function createSandboxBridge({ eventTarget = window }: { eventTarget?: EventTarget } = {}) {
  const registrations = new Map<MessageEventSource, SandboxRegistration>();
  const channels = new Map<SandboxRegistration, MessagePort>();
  let lastResult: unknown = null;
  let isDisposed = false;

  // The message itself is never read: unpacking a huge one would end the page.
  function receive(event: Event): void {
    const { source, ports } = event as MessageEvent;
    const registration = source && registrations.get(source);
    if (!registration) return;
    const [channel] = ports;
    const isFirst = !channels.has(registration);
    if (!channel || !isFirst) {
      if (isFirst) registration.onUnconfined?.();
      else registration.onMisuse();
      return;
    }
    channels.set(registration, channel);
    channel.onmessage = ({ data }) => takeResult(data, registration);
  }

  function takeResult(text: unknown, { onResult }: SandboxRegistration): void {
    if (typeof text !== 'string' || text.length > MAX_RESULT_LENGTH) return;
    const result: unknown = JSON.parse(text);
    lastResult = result;
    globalThis.__gameResult = typeof result === 'string' ? result : text;
    onResult(result);
  }

  eventTarget.addEventListener('message', receive);

  return {
    /** Before the frame loads its one document. Returns what ends the registration. */
    registerFrame(registration: SandboxRegistration): () => void {
      if (isDisposed) throw new Error('Cannot register a sandbox frame on a disposed bridge');
      registrations.set(registration.source, registration);
      return () => {
        channels.get(registration)?.close();
        channels.delete(registration);
        if (registrations.get(registration.source) === registration) {
          registrations.delete(registration.source);
        }
      };
    },

    /** The latest result of any preview; null when there is none. */
    getGameResult(): unknown {
      return lastResult ?? readPageResult();
    },

    clearGameResult(): void {
      lastResult = null;
      globalThis.__gameResult = null;
    },

    dispose(): void {
      isDisposed = true;
      for (const channel of channels.values()) channel.close();
      channels.clear();
      registrations.clear();
      eventTarget.removeEventListener('message', receive);
    },
  };
}

let sharedBridge: SandboxBridge | undefined;

/** The one bridge of the page. */
export function getSandboxBridge(): SandboxBridge {
  sharedBridge ??= createSandboxBridge();
  return sharedBridge;
}

function readPageResult(): unknown {
  return parseMaybeJson(globalThis.__gameResult ?? null);
}
