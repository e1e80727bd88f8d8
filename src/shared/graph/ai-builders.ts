/** The programs that write MCP servers and canvas nodes while the user chats with them: paths of their routes. */
export type BuilderPath = 'mcp-server-builders' | 'custom-node-builders';

/** A conversation with a builder, as its list shows it. */
export type BuilderSession = {
  id: string;
  /** What is being built: an MCP server or a node. */
  serverName?: string;
  nodeName?: string;
  createdAt: string;
  /** When something was last written. */
  updatedAt: string;
  size: number;
};

/** One line of a conversation. Others may stand there, too, and are passed over. */
export type BuilderTurn =
  | { type: 'metadata'; metadata: Record<string, unknown> }
  | { type: 'user'; content: string; timestamp: string }
  | { type: 'assistant'; content: string; timestamp: string }
  /** What a tool was told or has answered; in old conversations a whole file. */
  | {
      type: 'code';
      content?: string;
      filename?: string;
      code?: string;
      language?: string;
      timestamp?: string;
    };

/** What `GET /api/<path>/list` answers. */
export type BuilderListAnswer = { success: true; builders: BuilderSession[] };

/** What `POST /api/<path>/create` answers, with the name under the builder's own field. */
export type BuilderCreatedAnswer = {
  success: true;
  builderId: string;
  serverName?: string;
  nodeName?: string;
};

/** What `GET /api/<path>/<id>` answers. */
export type BuilderChatAnswer = { success: true; builderId: string; turns: BuilderTurn[] };

/** One line of a builder's answer. */
export type BuilderEvent =
  | { type: 'start'; provider?: string; model?: string }
  | { type: 'assistantText'; text: string }
  | { type: 'tool-start'; tool: { id: string; name: string; args: unknown } }
  | {
      type: 'tool-result';
      tool: { id: string; name: string };
      status: 'success' | 'error';
      result: unknown;
    }
  | { type: 'done'; result: { model: string; provider: string; text: string; latencyMs: number } }
  | { type: 'error'; error: string };
