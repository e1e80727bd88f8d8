/*
 * Translates HTTP requests into calls on one query store, and its records into smaller JSON
 * answers. Posting returns an id, with which the caller polls the status or the result; both look
 * the query up through the same helper, which answers 404 for an unknown id. Bad input is refused
 * by throwing, before the store is called.
 */
import { Router } from 'express';
import type { AsyncQuery, AsyncQueryAnswer, AsyncQueryList } from '#shared/chat/async-query.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { type AsyncQueriesContext, createAsyncQueries } from '../utils/agents/async-queries/async-queries.js';
import { Refusal } from '../utils/system/http/refusal.js';

const DEFAULT_TARGETS = ['gpt', 'claude'];
const MAX_LISTED = 50;
const PREVIEW_LENGTH = 100;

/** Outside agents ask several models at once, and collect the answers when they are there. */
export function createAsyncQueryRoutes(context: AsyncQueriesContext) {
  const queries = createAsyncQueries(context);
  const router = Router();

  router.post('/async-query/post', async (req, res) => {
    const body = recordOf(req.body);
    const message = textOf(body.message).trim();
    if (!message) throw new Refusal(400, 'Missing message');
    // Only a missing or null list gets the defaults. An empty list passes the check below and is
    // posted as it is.
    const targetModels = body.targetModels ?? DEFAULT_TARGETS;
    if (!isTextList(targetModels)) throw new Refusal(400, 'targetModels must be a list of texts');
    // Only a literal true asks for a synthesis; 'true' and 1 count as no.
    const question = { message, targetModels, synthesize: body.synthesize === true };
    const queryId = await queries.post(question, { clientId: req.kestrelbayClientId });
    res.json({ queryId, status: 'queued', message });
  });

  router.get('/async-query/status/:queryId', async ({ params }, res) => {
    const { queryId, status, createdAt, completedAt, targetModels } = await requireQuery(params.queryId);
    res.json({ queryId, status, createdAt, completedAt, modelCount: targetModels.length });
  });

  router.get('/async-query/result/:queryId', async ({ params }, res) => {
    const query = await requireQuery(params.queryId);
    const { queryId, status, message, results, synthesis, createdAt, completedAt, error } = query;
    // While the query is open, `message` carries a notice and the text of the user moves to
    // `question`. In a finished result `message` is the user's text.
    if (status === 'queued' || status === 'running') {
      res.json({
        queryId,
        status,
        message: 'Still processing — check back later.',
        question: message,
      } satisfies AsyncQueryAnswer);
      return;
    }
    // Absent values go out as null, because JSON drops keys that are undefined. An empty synthesis
    // becomes null too.
    res.json({
      queryId,
      status,
      message,
      results,
      synthesis: synthesis || null,
      createdAt,
      completedAt,
      error: error ?? null,
    } satisfies AsyncQueryAnswer);
  });

  router.get('/async-query/list', async ({ query: { status } }, res) => {
    const all = (await queries.list()).filter((query) => !status || query.status === status);
    // The newest come first by comparing the times as text, which works for ISO times of one
    // format. `total` counts the matches before the cut: 70 matches give a count of 50 and a total
    // of 70.
    const found = all
      .sort((a, b) => b.createdAt.localeCompare(a.createdAt))
      .slice(0, MAX_LISTED)
      .map(summarize);
    res.json({ queries: found, count: found.length, total: all.length } satisfies AsyncQueryList);
  });

  router.delete('/async-query/:queryId', async ({ params: { queryId } }, res) => {
    // There is no lookup before this, so the route itself raises no 404 for an unknown id.
    await queries.remove(queryId);
    res.json({ success: true, queryId });
  });

  async function requireQuery(queryId: string): Promise<AsyncQuery> {
    const query = await queries.find(queryId);
    if (!query) throw new Refusal(404, 'Query not found');
    return query;
  }

  return router;
}

function summarize({ queryId, status, message, targetModels, createdAt, completedAt }: AsyncQuery) {
  return {
    queryId,
    status,
    message: cutText(message, PREVIEW_LENGTH),
    targetModels,
    createdAt,
    completedAt,
  };
}

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === 'string');
}
