import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type {
  PostedTweetAnswer,
  PostedTweetList,
  TweetDraft,
  TweetDraftAnswer,
  TweetDraftList,
} from '#shared/writing/tweet-drafts.js';
import type { RouteContext } from '../../server/route-context.js';
import { isDraftId } from '../../utils/feeds/tweet-drafts/draft-id.js';
import {
  createDraft,
  editDraft,
  listDrafts,
  readDraft,
  removeDraft,
  restoreDraft,
} from '../../utils/feeds/tweet-drafts/draft-queue.js';
import {
  addPosted,
  findPosted,
  listPosted,
  removePosted,
} from '../../utils/feeds/tweet-drafts/posted-log.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';

const NOTICE_LENGTH = 100;

/** Drafts wait here for the user, who posts them by hand and then says so. */
export function createQueueRoutes(context: DraftsContext & Pick<RouteContext, 'notificationStore'>) {
  const { debugLog, clock } = context;
  const router = Router();

  router.post('/tweet-drafts', onFailure({ error: 'Failed to write draft' }), async ({ body }, res) => {
    const folder = requireDraftsFolder(context);
    const fields = recordOf(body);
    const text = textOf(fields.text);
    if (!text.trim()) throw new Refusal(400, 'text is required');
    const draft = await createDraft(folder, { text, fields, nowMs: clock.now() });
    // Nobody has been waiting for it.
    if (draft.source === 'scheduled-task') tellOf(draft);
    res.json({ success: true, draft } satisfies TweetDraftAnswer);
  });

  router.get('/tweet-drafts', onFailure({ error: 'Failed to list drafts' }), async (_req, res) => {
    const drafts = await listDrafts(requireDraftsFolder(context), debugLog);
    res.json({ drafts } satisfies TweetDraftList);
  });

  router.get(
    '/tweet-drafts/posted',
    onFailure({ error: 'Failed to list posted history' }),
    async ({ query }, res) => {
      const limit = Number.parseInt(textOf(query.limit), 10) || undefined;
      res.json((await listPosted(requireDraftsFolder(context), limit)) satisfies PostedTweetList);
    },
  );

  router.delete(
    '/tweet-drafts/posted/:id',
    onFailure({ error: 'Failed to delete posted entry' }),
    async ({ params }, res) => {
      const folder = requireDraftsFolder(context);
      const outcome = await removePosted(folder, requireDraftId(params.id, 'Invalid posted-entry id'));
      if (outcome === 'no-log') throw new Refusal(404, 'No posted log yet');
      if (outcome === 'no-entry') throw new Refusal(404, 'Posted entry not found');
      res.json({ success: true });
    },
  );

  router.post(
    '/tweet-drafts/posted/:id/take-back',
    onFailure({ error: 'Failed to take the draft back' }),
    async ({ params }, res) => {
      const folder = requireDraftsFolder(context);
      const entry = await findPosted(folder, requireDraftId(params.id, 'Invalid posted-entry id'));
      if (!entry) throw new Refusal(404, 'Posted entry not found');
      const { postedAt, postedUrl, editedAt, metadata = null, threadId = null, ...fields } = entry;
      const draft = { ...fields, editedAt: editedAt ?? undefined, metadata, threadId };
      // Not before it is safe again.
      const restored = await restoreDraft(folder, draft);
      await removePosted(folder, entry.id);
      res.json({ success: true, draft: restored } satisfies TweetDraftAnswer);
    },
  );

  router.patch(
    '/tweet-drafts/:id',
    onFailure({ error: 'Failed to update draft' }),
    async ({ params, body }, res) => {
      const folder = requireDraftsFolder(context);
      const id = requireDraftId(params.id);
      requireFound(await readDraft(folder, id));
      const { text } = recordOf(body);
      if (typeof text !== 'string') throw new Refusal(400, 'text required');
      const draft = requireFound(await editDraft(folder, { id, text, nowMs: clock.now() }));
      res.json({ success: true, draft } satisfies TweetDraftAnswer);
    },
  );

  router.post(
    '/tweet-drafts/:id/mark-posted',
    onFailure({ error: 'Failed to mark posted' }),
    async ({ params, body }, res) => {
      const folder = requireDraftsFolder(context);
      const postedUrl = textOf(recordOf(body).postedUrl);
      const entry = await removeDraft(folder, requireDraftId(params.id), (draft) =>
        addPosted(folder, { draft, postedUrl, nowMs: clock.now() }),
      );
      res.json({ success: true, entry: requireFound(entry) } satisfies PostedTweetAnswer);
    },
  );

  router.delete(
    '/tweet-drafts/:id',
    onFailure({ error: 'Failed to delete draft' }),
    async ({ params }, res) => {
      const folder = requireDraftsFolder(context);
      requireFound(await removeDraft(folder, requireDraftId(params.id), async () => true));
      res.json({ success: true });
    },
  );

  function tellOf({ id, text, charCount }: TweetDraft): void {
    const isLong = text.length > NOTICE_LENGTH;
    context.notificationStore.addNotification({
      type: 'tweet-draft-ready',
      title: 'New tweet draft ready',
      message: isLong ? `${cutText(text, NOTICE_LENGTH - 3).trimEnd()}…` : text,
      targetView: 'tweets',
      meta: { draftId: id, charCount },
    });
  }

  return router;
}

function requireDraftId(id: string, refusal = 'Invalid draft id'): string {
  if (!isDraftId(id)) throw new Refusal(400, refusal);
  return id;
}

function requireFound<Found>(found: Found | null): Found {
  if (found === null) throw new Refusal(404, 'Draft not found');
  return found;
}
