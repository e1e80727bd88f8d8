/** Tells the user, or Claude Code itself, where each file of the bundle belongs. */
export function buildBundleReadme(profileId: string, includeMcp: boolean): string {
  // Gives the lines back when the MCP entry is part of the bundle and an empty array otherwise.
  // Spreading an empty array adds nothing, so a bundle without the entry gets no blank line or gap
  // in place of the text.
  const withMcp = (...lines: string[]) => (includeMcp ? lines : []);
  // Each element is one line of the README, and an empty string is a blank line. The paragraph
  // under Option 2 is an array of its own, joined without a separator, so its later pieces have to
  // begin with a space. Steps 3 to 5 belong to the MCP part alone, so without it the list ends at
  // step 2. The server key is written out here and has the same text as `SERVER_KEY` in
  // claude-json.ts; when one changes, the other has to follow, or the instructions name an entry
  // that the snippet does not hold.
  const lines = [
    '# Kestrelbay → Claude Code Export',
    '',
    `This bundle is a Kestrelbay export for use with Claude Code, generated for the \`${profileId}\` profile. It contains a personalized starter kit derived from that profile's identity, keystones, and working preferences.`,
    '',
    '## Files',
    '- `claude/CLAUDE.md` — User-global instructions for Claude Code. Goes in `~/.claude/CLAUDE.md` (or `%USERPROFILE%\\.claude\\CLAUDE.md` on Windows).',
    ...withMcp(
      '- `claude/mcp-snippet.json` — MCP server entry that registers `kestrelbay-external` so Claude Code can query your live Kestrelbay state. **Merge** into `~/.claude.json` (or `%USERPROFILE%\\.claude.json` on Windows) under the `mcpServers` key — do not replace the whole file, since Claude Code keeps a lot of other state in there.',
    ),
    '- `manifest.json` — Machine-readable metadata about this export.',
    '',
    '## How to install',
    '',
    '### Option 1: Manually',
    '1. Locate or create the `.claude` folder in your home directory. (On macOS/Linux: `~/.claude/`. On Windows: `%USERPROFILE%\\.claude\\`.)',
    '2. Copy `claude/CLAUDE.md` into it. If a `CLAUDE.md` already exists, decide whether to merge or replace.',
    ...withMcp(
      "3. Open `~/.claude.json` (or create it if it doesn't exist).",
      '4. Inside the top-level `mcpServers` object, add the contents of `claude/mcp-snippet.json`\'s `mcpServers["kestrelbay-external"]` entry. If `mcpServers` doesn\'t exist yet, create it with just our entry.',
      '5. Save the file. Restart Claude Code.',
      '',
      '> ⚠️ **Important**: `~/.claude.json` contains other Claude Code state (sessions, history, settings). Do **not** replace it with the snippet file — only merge the `kestrelbay-external` entry into the existing `mcpServers` object.',
      '',
    ),
    '',
    '### Option 2: Ask Claude Code to install it',
    '',
    [
      'Open Claude Code in this folder. Tell it: **"This bundle is a Kestrelbay export. Please install each file at the path documented in this README."** Claude Code will read this README, locate `~/.claude/`, and place `CLAUDE.md` appropriately.',
      ...withMcp(
        ' It will also merge the MCP server entry into `~/.claude.json` without clobbering your other servers.',
      ),
      ' If a `CLAUDE.md` already exists, it will ask before overwriting.',
    ].join(''),
    '',
    '## What is Kestrelbay?',
    'Kestrelbay is a local-first knowledge studio that builds a persistent memory layer for your AI partnerships. This export carries forward identity, preferences, and working-style facts so any Claude Code session can pick up where the last one left off — without re-explaining who you are.',
    ...withMcp(
      '',
      '## Important — keep Kestrelbay running',
      'The MCP server in this bundle queries your live Kestrelbay instance. **Kestrelbay must be running** for Claude Code\'s MCP tools to return data. If Claude Code reports "tool failed" or empty results, check that Kestrelbay is open.',
    ),
  ];
  // The last element is a line of text with or without the MCP part, so the README ends with
  // exactly one line break.
  return `${lines.join('\n')}\n`;
}
