/** What `GET /api/external-mcp/config` answers: all that a user needs to connect an MCP client by hand. */
export type McpClientConfig = {
  client: string;
  clientId: string;
  bridgePath: string;
  absoluteConfigPath: string;
  shorthandPath: string;
  fullFileSnippet: string;
  entrySnippet: string;
  /** A second entry, with which a coding assistant also works on the canvas; empty for Claude Desktop. */
  studioSnippet: string;
  /** For coding assistants that are connected by a command, to work here in the same way. */
  commands: { client: string; command: string }[];
  /** One more, which searches the memories also while the application is closed. */
  archiveSnippet: string;
  targetShapePreview: string;
  /** False where the file holds more than servers, and pasting over it would lose the rest. */
  allowFullFile: boolean;
  /** How the client can install it by itself; empty where it cannot. */
  aiInstallHint: string;
  instructions: string;
  installPath: string;
  configSnippet: string;
};
