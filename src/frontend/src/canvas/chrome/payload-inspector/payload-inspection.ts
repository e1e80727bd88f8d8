/** What was last sent to a model. Each half is null until there was one. */
export type PayloadInspection = {
  memory: MemoryInjection | null;
  request: ProviderRequest | null;
  /** Of the newer half, in milliseconds since 1970. */
  timestamp: number | null;
};

/** The memories that the server has put into a request. */
export type MemoryInjection = {
  skipped?: boolean;
  reason?: string;
  totalTokenEstimate?: number;
  piecesCount?: number;
  pieces?: MemoryPiece[];
  systemMessage?: string | null;
  /** The canvas held keystones of its own. */
  canvasHasKeystones?: boolean;
};

export type MemoryPiece = {
  layer: string;
  reason: string;
  tokenEstimate: number;
  contentPreview?: string;
  content?: string;
};

export type ProviderRequest = {
  provider?: string;
  model?: string;
  streaming?: boolean;
  toolCount?: number;
  toolNames?: string[];
  toolMode?: string;
  messagesCount?: number;
  messages?: { role?: string; contentPreview?: string; contentLength?: number | null }[];
  /** As it went out; null where the route does not keep it. */
  rawBody?: unknown;
};

const LONGEST_MODEL = 28;

export function payloadSummaryLine(inspection: PayloadInspection | null): string {
  const { memory, request } = inspection ?? {};
  if (!memory && !request) return 'No payload captured yet';
  const { model, toolCount, messagesCount, streaming } = request ?? {};
  const tokens = memory?.totalTokenEstimate ?? 0;
  const parts = [
    model && (model.length > LONGEST_MODEL ? `${model.slice(0, LONGEST_MODEL - 3)}...` : model),
    tokens > 0 && `~${tokens.toLocaleString()} ctx tokens`,
    toolCount !== undefined && `${toolCount} tools`,
    messagesCount !== undefined && `${messagesCount} messages`,
    streaming && 'streaming',
  ];
  return parts.filter(Boolean).join('  |  ') || 'Payload captured';
}

export function relativeCaptureTime(timestamp: number): string {
  const seconds = Math.floor((Date.now() - timestamp) / 1000);
  if (seconds < 5) return 'just now';
  if (seconds < 60) return `${seconds}s ago`;
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m ago`;
  return `${Math.floor(seconds / 3600)}h ago`;
}
