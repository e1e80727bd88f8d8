/** What `GET /api/payload-inspector` answers: what was last sent to a model. Each half is null until there was one. */
export type PayloadInspection = {
  memory: MemoryInspection | null;
  request: RequestInspection | null;
  /** The time of the newer half, in milliseconds since 1970. */
  timestamp: number | null;
};

/** What memory has added to a chat request. */
export type MemoryInspection = {
  /** ISO 8601. */
  timestamp: string;
  /** The path of the request. */
  route: string;
  threadId?: string | null;
  projectId?: string | null;
  /** Present when there was nothing to add. */
  skipped?: true;
  reason?: string;
  totalTokenEstimate: number;
  piecesCount: number;
  pieces: InspectedPiece[];
  /** What memory added, without the caller's own instructions. */
  systemMessage: string | null;
  messagesCount: number;
  /** The canvas sent keystones, which then take the place of those in memory. */
  canvasHasKeystones: boolean;
};

export type InspectedPiece = {
  layer: string;
  reason: string;
  tokenEstimate: number;
  contentPreview: string;
  content: string;
};

/** A request to a provider. */
export type RequestInspection = {
  /** ISO 8601. */
  timestamp: string;
  provider: string;
  model: string;
  /** The route that made it. All but the assistant's leave out `/api`. */
  route: string;
  streaming: boolean;
  toolCount: number;
  toolNames: string[];
  toolMode: string;
  messagesCount: number;
  messages: { role?: unknown; contentPreview: string; contentLength: number | null }[];
  /** As it went out; null where the route does not keep it. */
  rawBody: unknown;
};
