import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { buildBundleReadme } from './bundle-readme.js';

/** Within the bundle. */
export const INSTRUCTIONS_FILE = 'claude/CLAUDE.md';

type BundleContent = {
  profileId: string;
  claudeMd: string;
  /** Left out when it is null. */
  mcpSnippet: string | null;
  /** ISO 8601. */
  generatedAt: string;
};

/** Writes the files into the folder and answers their names. Those of an earlier bundle are replaced. */
export async function writeBundle(folder: string, content: BundleContent): Promise<string[]> {
  const { profileId, claudeMd, mcpSnippet, generatedAt } = content;
  const descriptions = {
    [INSTRUCTIONS_FILE]: 'User-global instructions for Claude Code',
    ...(mcpSnippet !== null && {
      'claude/mcp-snippet.json': 'MCP server entry to merge into ~/.claude.json',
    }),
  };
  const manifest = {
    format: 'kestrelbay-export-v1',
    exportType: 'claude-code',
    profileId,
    generatedAt,
    sourcePlatform: process.platform,
    files: descriptions,
  };
  const files = {
    [INSTRUCTIONS_FILE]: claudeMd,
    ...(mcpSnippet !== null && { 'claude/mcp-snippet.json': mcpSnippet }),
    'README.md': buildBundleReadme(profileId, mcpSnippet !== null),
    'manifest.json': JSON.stringify(manifest, null, 2),
  };
  for (const [name, text] of Object.entries(files)) await writeFileAtomic(join(folder, name), text);
  return Object.keys(files);
}
