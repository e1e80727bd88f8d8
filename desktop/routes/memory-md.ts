import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import {
  assembleContent,
  type MemoryMdContent,
  type MemoryMdServices,
} from '../utils/agents/memory-md/assemble-content.js';
import { writeBlock } from '../utils/agents/memory-md/memory-md-file.js';
import { Refusal } from '../utils/system/http/refusal.js';

const HEADER_LINES = 4;

/** What is known of the user as Markdown, for the memory files of other tools. */
export function createMemoryMdRoutes(context: MemoryMdServices & Pick<RouteContext, 'clock'>) {
  const { clock = systemClock } = context;
  const router = Router();

  router.get('/memory-md/preview', async (_req, res) => {
    const assembled = await assembleContent(context);
    res.json({ ...assembled, tokenEstimate: estimateTokens(assembled.content) });
  });

  router.post('/memory-md/generate', async (_req, res) => {
    const assembled = await assembleContent(context);
    const content = withHeader(assembled);
    res.json({
      content,
      sources: assembled.sources,
      lineCount: assembled.lineCount + HEADER_LINES,
      tokenEstimate: estimateTokens(content),
    });
  });

  router.post('/memory-md/write', async (req, res) => {
    const targetPath = textOf(recordOf(req.body).targetPath);
    if (!targetPath) throw new Refusal(400, 'targetPath required');
    if (!/\.(md|markdown)$/i.test(targetPath)) {
      throw new Refusal(400, 'targetPath must name a Markdown file (.md or .markdown)');
    }
    const assembled = await assembleContent(context);
    const written = await writeBlock(targetPath, withHeader(assembled));
    if (written === null) throw new Refusal(400, 'The file is no UTF-8 text and was left as it is');
    res.json({
      success: true,
      targetPath,
      sources: assembled.sources,
      bytesWritten: written.length,
      tokenEstimate: estimateTokens(written),
    });
  });

  function withHeader({ content, sources }: MemoryMdContent): string {
    return [
      '# Kestrelbay Auto-Generated Context',
      '',
      `*Generated: ${new Date(clock.now()).toISOString()}*`,
      `*Sources: ${sources.join(', ')}*`,
      '',
      content,
    ].join('\n');
  }

  return router;
}
