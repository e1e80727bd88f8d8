import type { toStudioEntry } from './bridge-entry.js';
import type { McpClient } from './client-files.js';

type Place = { configPath: string; serverKey: string };
type StudioEntry = ReturnType<typeof toStudioEntry>;

/** What the bridge offers, for clients whose users must see to it themselves. */
const TOOLS = `   - kestrelbay_memory_stats
   - kestrelbay_get_wayfold (includes keystones)
   - kestrelbay_get_timeline
   - kestrelbay_knowledge_search
   - kestrelbay_memory_search
   - kestrelbay_list_notebook_pages
   - kestrelbay_read_notebook_page
   - kestrelbay_list_documents
   - kestrelbay_read_document
   - kestrelbay_write_journal_entry (the only one that writes, and only to the AI partner's Journal)`;

const INSTRUCTIONS: Record<McpClient, (place: Place) => string> = {
  'claude-desktop': ({
    configPath,
    serverKey,
  }) => `1. Quit Claude Desktop completely, also from the system tray. On Windows, end its processes in the Task Manager. It overwrites changes that are made while it runs.
2. Open this file, or create it:
   ${configPath}
   This is not the folder of Claude Code, which has a similar name.
3. Edit the file:
   - Is it empty or new? Paste the full-file snippet.
   - Does it hold an empty "mcpServers": {}? Replace that with one that holds the entry.
   - Are there other servers in "mcpServers"? Add the entry beside them, with a comma between entries.
   Keep all other top-level keys, such as "preferences".
4. Save the file and start Claude Desktop.
5. With Kestrelbay running, start a new conversation and ask: "What did I once say about <a topic>?" Claude should call kestrelbay_memory_search, and the request shows up in the activity log within seconds.

Does Claude Desktop say that some MCP servers failed to load? Then "mcpServers" stands inside another "mcpServers". "${serverKey}" must sit directly in the top-level one.`,

  'claude-code': ({
    configPath,
    serverKey,
  }) => `This is the advanced way, by hand. The easy way is to let Claude Code do it: see the easy install.

DANGER: do not overwrite the whole file. It holds Claude Code's projects, sessions, credentials, preferences and other MCP servers. Only insert the entry.

1. Open the global file:
   ${configPath}
   Or create a file ".mcp.json" in the root of one project, where the full-file shape is safe.
   The global configuration is this single file directly in your home folder, not one in the folder ".claude".
2. Find the existing "mcpServers" object and add the "${serverKey}" entry:
   - At the end: put a comma after the entry before it.
   - At the start or in the middle: put a comma after the new entry.
   - Never put a comma after the last entry.
3. Save the file and restart Claude Code, so that it reads the file again.
4. Make sure that Kestrelbay is running.`,

  cursor: ({ configPath, serverKey }) => `1. Open this global file, or create it:
   ${configPath}
   Or create ".cursor/mcp.json" at the root of one repository.
2. Is the file empty? Paste the full-file snippet. Otherwise add the entry inside the existing "mcpServers" object.
3. In Cursor's MCP settings, check that "${serverKey}" is listed as enabled, with its tools. If not, switch it on, refresh, or restart Cursor.
4. With Kestrelbay running, use Agent mode and ask Cursor to look up a fact about you. It should call kestrelbay_memory_search or kestrelbay_get_wayfold.`,

  other:
    () => `1. Set your MCP client up to start the server over standard input and output (stdio), with the command, the arguments and the environment of the entry snippet.
2. Make sure that Kestrelbay is running. The bridge runs on the script runtime that comes with Kestrelbay, so there is nothing else to install.
3. These tools are then available:
${TOOLS}`,
};

/** How coding assistants without a form of their own add the bridge, with which they also work on the canvas. */
export function writeCommands({ command, args, env }: StudioEntry): { client: string; command: string }[] {
  const start = [command, ...args].map((word) => `"${word}"`).join(' ');
  // The shell of Windows would keep a plain one to itself.
  const end = process.platform === 'win32' ? '"--"' : '--';
  const options = Object.entries(env)
    .map(([name, value]) => `--env "${name}=${value}" `)
    .join('');
  return [
    { client: 'Codex', command: `codex mcp add kestrelbay ${options}${end} ${start}` },
    { client: 'Gemini CLI', command: `gemini mcp add --scope user ${options}kestrelbay ${start}` },
    { client: 'opencode', command: `opencode mcp add kestrelbay ${options}${end} ${start}` },
  ];
}

export function writeInstructions(client: McpClient, place: Place): string {
  return INSTRUCTIONS[client](place);
}
