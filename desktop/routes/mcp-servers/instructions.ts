/*
 * Reads and changes one key, llmInstructions, in a server's mcp.json. Both routes first resolve
 * the id to a folder that holds a manifest. A save then goes through changeInstructions, which
 * reads, changes and rewrites the manifest as one job in a queue keyed by the file's path.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { isMissing } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ServerInstructions } from '#shared/agents/mcp-servers.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { readManifest } from '../../utils/tools/mcp-servers/server-folder.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { requireFolderName, requireServerDir } from './named-server.js';

/** The user's notes on how models should use a server. They stand in its manifest. */
export function createServerInstructionsRoutes({ KESTRELBAY_ROOT }: McpManagementContext) {
  return Router()
    .get('/mcp-server-llm-instructions/:serverId', async (req, res) => {
      const serverDir = requireServerDir(KESTRELBAY_ROOT, req.params.serverId, 'mcp.json');
      const llmInstructions = textOf((await readManifest(serverDir)).llmInstructions);
      res.json({ success: true, llmInstructions } satisfies ServerInstructions);
    })

    .post('/mcp-server-llm-instructions/:serverId', async (req, res) => {
      const serverId = requireFolderName(req.params.serverId);
      const { llmInstructions } = recordOf(req.body);
      // Checked before the folder is looked up, so a body without the text gets 400 even for a
      // server that does not exist.
      if (typeof llmInstructions !== 'string') throw new Refusal(400, 'llmInstructions must be a string');
      await changeInstructions(
        requireServerDir(KESTRELBAY_ROOT, serverId, 'mcp.json'),
        llmInstructions.trim(),
      );
      res.json({ success: true, message: 'LLM instructions saved' });
    });
}

function changeInstructions(serverDir: string, llmInstructions: string): Promise<void> {
  const path = join(serverDir, 'mcp.json');
  // The read belongs inside the job: if it came before, a change queued ahead of this one would be
  // overwritten with older content.
  return fileQueue.run(path, async () => {
    // The manifest can vanish between the lookup of the folder and this job. That becomes a 404,
    // while other errors, such as damaged JSON, pass through unchanged.
    const manifest = await readManifest(serverDir).catch((error) => {
      throw isMissing(error) ? new Refusal(404, 'mcp.json manifest not found') : error;
    });
    // Text of nothing but spaces arrives here trimmed to nothing and removes the key, so the
    // manifest looks as if no notes had been saved.
    if (llmInstructions) manifest.llmInstructions = llmInstructions;
    else delete manifest.llmInstructions;
    await writeFileAtomic(path, JSON.stringify(manifest, null, 2));
  });
}
