/** What the user can connect, in this order. */
export const AI_CLIENTS = [
  {
    value: 'claude-desktop',
    label: 'Claude Desktop',
    detail: "Anthropic's desktop app. Full MCP support via stdio. Works today.",
  },
  {
    value: 'claude-code',
    label: 'Claude Code',
    detail: "Anthropic's CLI dev tool. MCP support via global or per-project config.",
  },
  {
    value: 'cursor',
    label: 'Cursor',
    detail: 'The Cursor IDE. MCP via ~/.cursor/mcp.json; use Agent mode.',
  },
  {
    value: 'generic',
    label: 'Generic MCP client',
    detail: 'Any other MCP-capable client. Setup varies — use the raw config snippet.',
  },
] as const;

/**
 * The union of the `value`s above, such as `'cursor'`. It rests on `as const`, without which it
 * would be plain `string`. A new entry in the list widens the type by itself.
 */
export type AiClient = (typeof AI_CLIENTS)[number]['value'];
