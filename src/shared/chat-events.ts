/** One line of a chat stream, told by its `type`. */
export type ChatStreamEvent =
  | {
      type: 'usage';
      provider: string;
      /** The id as it was sent to the provider. */
      model: string;
      inputTokens: number;
      outputTokens: number;
      cacheReadTokens: number;
      cacheCreationTokens: number;
      contextVariant: '1m' | 'standard';
      timestamp: string;
    }
  | { type: 'assistantText'; text: string }
  | { type: 'tool-start'; tool: { id: string; name: string; args: unknown } }
  | {
      type: 'tool-result';
      tool: { id: string; name: string };
      /** Blocked: the same call had been made before, and was not made again. */
      status: 'success' | 'error' | 'blocked';
      result: unknown;
    }
  /** Whether a local model sees the pictures itself. */
  | { type: 'vision-status'; engine: 'sidecar'; model: string; seeing: true }
  | { type: 'vision-status'; engine: 'fallback'; error: string }
  /** Pictures were read as text for a model that cannot see. */
  | { type: 'ocr-status'; used: boolean; blocks: number; confidence: number }
  | { type: 'error'; error: string }
  | { type: 'done'; result: { text: string } };
