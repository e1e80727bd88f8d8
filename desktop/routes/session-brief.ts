/*
 * Answers one GET with a Markdown brief assembled from several sections, along with figures about
 * how it was made. The sections are gathered first, then written as text, and the token estimate
 * is taken from that text.
 */
import { Router } from 'express';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { textOf } from '#shared/values/unknown-values.js';
import { writeBrief } from '../utils/agents/session-brief/brief-markdown.js';
import { assembleBrief, type BriefServices } from '../utils/agents/session-brief/session-brief.js';
import { resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';

/** Read by an agent from outside when it begins a session with the user. */
export function createSessionBriefRoutes(context: BriefServices) {
  return Router().get('/session-brief', async (req, res) => {
    // A monotonic clock, so a change of the system time cannot distort generationMs.
    const startMs = performance.now();
    const { sections, dataSources } = await assembleBrief(context, {
      projectId: textOf(req.query.projectId).trim(),
      notebookProfileId: resolveActiveProfileId(req, context),
    });
    const brief = writeBrief(sections);
    // The raw sections are added only for scope=full; otherwise the spread of false adds no key.
    res.json({
      brief,
      meta: {
        generatedAt: new Date().toISOString(),
        tokenEstimate: estimateTokens(brief),
        dataSources,
        generationMs: Math.round(performance.now() - startMs),
      },
      ...(req.query.scope === 'full' && { sections }),
    });
  });
}
