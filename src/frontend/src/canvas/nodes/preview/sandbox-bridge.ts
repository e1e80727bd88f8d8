import { fitsSandboxResultSize, isSandboxResultMessage } from './sandbox-message.js';

declare global {
  /** The latest result as text, for code of the page that knows no bridge. */
  var __gameResult: string | null | undefined;
}

export type SandboxBridge = ReturnType<typeof createSandboxBridge>;

type SandboxRegistration = {
  nodeId: string;
  nonce: string;
  source: MessageEventSource;
  onResult: (result: unknown) => void;
};

type BridgeOptions = { eventTarget?: EventTarget; randomNonce?: () => string };

/** Hears what previews report. Only the very frame that was registered is believed, and only with its nonce. */
export function createSandboxBridge({
  eventTarget = window,
  randomNonce = createRandomNonce,
}: BridgeOptions = {}) {
  const registrations = new Map<string, SandboxRegistration>();
  let lastResult: unknown = null;
  let isDisposed = false;

  function receive(event: Event): void {
    const { origin, source, data } = event as MessageEvent<unknown>;
    // A sandboxed document has no origin of its own; anything else that speaks is no preview.
    if (origin !== 'null' || !fitsSandboxResultSize(data) || !isSandboxResultMessage(data)) return;
    const registration = registrations.get(data.nodeId);
    if (!registration || registration.source !== source || registration.nonce !== data.nonce) return;
    lastResult = data.result;
    globalThis.__gameResult =
      typeof data.result === 'string' ? data.result : (JSON.stringify(data.result) ?? null);
    registration.onResult(data.result);
  }

  eventTarget.addEventListener('message', receive);

  return {
    createFrameNonce(): string {
      const nonce: unknown = randomNonce();
      if (typeof nonce !== 'string' || nonce === '') {
        throw new Error('Sandbox frame nonce generator returned an empty value');
      }
      return nonce;
    },

    /** Replaces an earlier frame of the same key. Returns what ends this registration, and no later one. */
    registerNode(frame: SandboxRegistration): () => void {
      if (isDisposed) throw new Error('Cannot register a sandbox frame on a disposed bridge');
      const registration = { ...frame };
      registrations.set(frame.nodeId, registration);
      return () => {
        if (registrations.get(frame.nodeId) === registration) registrations.delete(frame.nodeId);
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

function createRandomNonce(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

function readPageResult(): unknown {
  const result: unknown = globalThis.__gameResult ?? null;
  if (typeof result !== 'string') return result;
  try {
    return JSON.parse(result);
  } catch {
    return result;
  }
}
