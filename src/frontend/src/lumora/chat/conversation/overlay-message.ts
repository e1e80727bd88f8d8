import type {
  HallucinationSignal,
  OverlayAssistantMessage,
  OverlayUserMessage,
} from '#shared/lumora/lumora-chat.js';

export type OverlayChatMessage = OverlayUserMessage | OverlayReply;

/** A reply as it is kept, and what is told only while it comes. */
export type OverlayReply = Omit<
  OverlayAssistantMessage,
  'model' | 'provider' | 'originalHallucinationSignals'
> &
  Partial<Pick<OverlayAssistantMessage, 'model' | 'provider'>> & {
    /** How a local model got the user's picture. */
    vision?: { engine: 'sidecar' | 'fallback'; seeing: boolean };
    ocr?: { used: boolean; confidence?: number; reason?: string };
    retryInProgress?: true;
    retryReason?: 'empty-turn' | 'hallucination';
    originalHallucinationSignals?: ReplySignal[];
  };

export type ReplySignal = HallucinationSignal | { type: 'empty-turn' };
