/*
 * Translates HTTP requests about ideas into calls on the idea store and answers with what the
 * store returns. Each request first has its profile folder resolved, from the query for GET and
 * DELETE and from the JSON body for POST and PATCH. Routes that change something wait for the
 * store, then report the change under 'ideas', then answer, so a refused or failed change is not
 * recorded. Refusals are thrown and left to the server to turn into answers.
 */
import { Router } from 'express';
import type { IdeaAnswer, IdeaDeleted, IdeaItem, IdeaList, IdeaStats } from '#shared/plans/ideas.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { describeChange } from '../../utils/profile/profile-lists/item-text.js';
import {
  readFilter,
  readLimit,
  requireBody,
  requireFolder,
} from '../../utils/profile/profile-lists/list-requests.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/**
 * Each row becomes one POST route in the loop below. `action` is the last part of the path,
 * `status` what gets stored, and `change` the word in the record: POST /ideas/x/shelve stores
 * 'shelved' and records 'Shelved'.
 */
const STATUS_ROUTES = [
  { action: 'built', status: 'built', change: 'Built' },
  { action: 'shelve', status: 'shelved', change: 'Shelved' },
  { action: 'dismiss', status: 'dismissed', change: 'Dismissed' },
  { action: 'reopen', status: 'open', change: 'Reopened' },
];

/** Every request may name a profile by its `profileId`; without one it is about the active profile. */
export function createIdeaRoutes(
  context: Pick<RouteContext, 'resolvedPaths' | 'ideaStore' | 'recordChange'>,
) {
  const { ideaStore, resolvedPaths } = context;
  const router = Router();

  // The result may be missing. Listing and stats hand it to the store as it is, adding refuses
  // with 400, and the other routes pass it through `requireFolder`.
  const findRoot = (profileId: unknown) => ideaStore.getProfileRoot(profileId, resolvedPaths);
  const recordChange = (change: string, idea: IdeaItem) =>
    context.recordChange('ideas', describeChange(change, idea.summary));

  router.get('/ideas', ({ query }, res) => {
    // Without a query this lists open ideas of any source and theme; closed ones have to be asked
    // for by status.
    const filter = {
      status: readFilter(query.status, 'open'),
      source: readFilter(query.source, 'all'),
      theme: readFilter(query.theme, 'all'),
      limit: readLimit(query.limit),
    };
    res.json(ideaStore.listIdeas(findRoot(query.profileId), filter) satisfies IdeaList);
  });

  // Must be registered before '/ideas/:id', which would otherwise take 'stats' for an id.
  router.get('/ideas/stats', ({ query }, res) => {
    res.json(
      ideaStore.getStats(findRoot(query.profileId), readFilter(query.source, 'all')) satisfies IdeaStats,
    );
  });

  router.get('/ideas/:id', ({ query, params }, res) => {
    const ideas = ideaStore.readIdeas(requireFolder(findRoot(query.profileId)));
    const idea = ideas.find(({ id }) => id === params.id);
    if (!idea) throw new Refusal(404, 'Idea not found');
    res.json(idea satisfies IdeaItem);
  });

  router.post('/ideas', async (req, res) => {
    const body = requireBody(req);
    const profileRoot = findRoot(body.profileId);
    if (!profileRoot) throw new Refusal(400, 'Profile not resolved');
    // Fields are picked by name, so an `id`, `status` or `createdAt` in the body never reaches the
    // store.
    const { summary, originalContext, theme, reasoning, notes } = body;
    const idea = await ideaStore.addIdea(profileRoot, {
      summary,
      originalContext,
      sourceConversationId: textOf(body.sourceConversationId),
      sourceMemoryId: textOf(body.sourceMemoryId),
      sourceTimestamp: textOf(body.sourceTimestamp),
      theme,
      reasoning,
      source: readFilter(body.source, 'manual'),
      notes,
    });
    recordChange(`Added (${idea.source})`, idea);
    res.json({ success: true, idea } satisfies IdeaAnswer);
  });

  router.patch('/ideas/:id', async (req, res) => {
    // A field missing from the body is undefined here, which leaves it unchanged, whereas null
    // clears it.
    const { profileId, summary, notes, theme } = requireBody(req);
    const profileRoot = requireFolder(findRoot(profileId));
    const idea = await ideaStore.updateIdea(profileRoot, req.params.id, { summary, notes, theme });
    recordChange('Updated', idea);
    res.json({ success: true, idea } satisfies IdeaAnswer);
  });

  for (const { action, status, change } of STATUS_ROUTES) {
    router.post(`/ideas/:id/${action}`, async (req, res) => {
      // Even though no field is required, a JSON body must be sent; an empty object will do.
      const profileRoot = requireFolder(findRoot(requireBody(req).profileId));
      const idea = await ideaStore.setIdeaStatus(profileRoot, String(req.params.id), status);
      recordChange(change, idea);
      res.json({ success: true, idea } satisfies IdeaAnswer);
    });
  }

  router.delete('/ideas/:id', async ({ query, params }, res) => {
    // The store hands back the idea it removed, as its summary is still needed for the record.
    const idea = await ideaStore.deleteIdea(requireFolder(findRoot(query.profileId)), params.id);
    recordChange('Deleted', idea);
    res.json({ success: true, deleted: idea.id } satisfies IdeaDeleted);
  });

  return router;
}
