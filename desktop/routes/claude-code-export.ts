import { type Request, type Response, Router } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  type ClaudeCodeExportContext,
  createClaudeCodeExport,
} from '../utils/agents/claude-code-export/claude-code-export.js';
import { UnusableSettings } from '../utils/agents/claude-code-export/claude-json.js';
import { Refusal } from '../utils/system/http/refusal.js';

export function createExportClaudeCodeRoutes(context: ClaudeCodeExportContext) {
  const claudeCodeExport = createClaudeCodeExport(context);
  const router = Router();

  async function answerPreview(req: Request, res: Response): Promise<void> {
    const { redactionCategories, includeLumora } = recordOf(req.body);
    const preview = await claudeCodeExport.createPreview({
      redactionCategories: Array.isArray(redactionCategories) ? redactionCategories : [],
      includeLumora: includeLumora !== false,
    });
    res.json(preview);
  }

  router.get('/export/claude-code/preview', answerPreview);
  router.post('/export/claude-code/preview', answerPreview);

  router.get('/export/claude-code/staleness', async (_req, res) => {
    res.json(await claudeCodeExport.readStaleness());
  });

  router.post('/export/claude-code/install-mcp', async (_req, res) => {
    try {
      res.json(await claudeCodeExport.installMcp());
    } catch (error) {
      if (!(error instanceof UnusableSettings)) throw error;
      throw new Refusal(409, error.message, { targetPath: error.path });
    }
  });

  router.post('/export/claude-code/bundle', async (req, res) => {
    const { content, targetPath, since, includeMcp } = recordOf(req.body);
    if (!textOf(content).trim()) throw new Refusal(400, 'content required');
    if (!textOf(targetPath).trim()) throw new Refusal(400, 'targetPath required');
    res.json(
      await claudeCodeExport.saveBundle({
        content: textOf(content),
        targetPath: textOf(targetPath),
        since: textOf(since),
        includeMcp: includeMcp !== false,
      }),
    );
  });

  return router;
}
