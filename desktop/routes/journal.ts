/*
 * Takes in journal entries, lists them and shows single ones, stored as notebook pages of the
 * profile that the request resolves to. `summarize` gives the list and the single entry the same
 * shape. The text itself is read just for a single entry, and there it can also supply a missing
 * author.
 */
import { Router } from 'express';
import type { JournalEntryAnswer, JournalEntrySummary, JournalList } from '#shared/agents/agent-records.js';
import { isJournalEntry } from '#shared/notebook/journal.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import type { NotebookPageMeta } from '../utils/knowledge/notebook/notebook-types.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';

type JournalContext = Pick<RouteContext, 'settingsManager' | 'activeProfileId' | 'notebookManager'>;

/**
 * Writing and listing must use the same domain, or new entries would not appear in the list.
 */
export const JOURNAL_DOMAIN = 'Journal';

/** What AI partners write about their sessions with the user: pages of one domain of the notebook. */
export function createJournalRoutes(context: JournalContext) {
  const { notebookManager } = context;
  const router = Router();

  router.post('/journal/append', async (req, res) => {
    const given = recordOf(req.body);
    // An empty `body` gives way to `content`, but one of mere blanks does not and is refused
    // below.
    const text = textOf(given.body) || textOf(given.content);
    // Trimmed for the check alone; the title is stored as it was sent.
    if (!textOf(given.title).trim()) throw new Refusal(400, 'title is required');
    if (!text.trim()) {
      throw new Refusal(400, 'body (or content) is required — the markdown body of the entry');
    }
    const profileId = resolveActiveProfileId(req, context);
    const model = textOf(given.model);
    const { id, title, createdAt } = await notebookManager.createPage(
      profileId,
      JOURNAL_DOMAIN,
      null,
      textOf(given.title),
      text,
      [],
      {
        model,
        modelDisplayName: textOf(given.modelDisplayName) || model,
        source: textOf(given.source) || 'journal-skill',
      },
    );
    res.json({ success: true, id, profileId, title, createdAt });
  });

  router.get('/journal/list', async (req, res) => {
    const profileId = resolveActiveProfileId(req, context);
    const pages = await notebookManager.listPages(profileId, JOURNAL_DOMAIN);
    // Newest first. Entries with equal dates keep the order they were listed in, as the sort is
    // stable.
    const entries = pages
      .filter(isJournalEntry)
      .map(summarize)
      .sort((a, b) => (a.createdAt === b.createdAt ? 0 : a.createdAt < b.createdAt ? 1 : -1));
    res.json({ entries, count: entries.length, profileId } satisfies JournalList);
  });

  router.get('/journal/entry/:id', async (req, res) => {
    const profileId = resolveActiveProfileId(req, context);
    const page = await notebookManager.getPage(profileId, req.params.id);
    if (!page) throw new Refusal(404, 'Journal entry not found');
    // A stored model wins, and the text is searched just where there is none. The list does no
    // such search, so the same entry may have no model there.
    const author = page.model ? null : findAuthor(page.content);
    // The author goes in before summarizing, so that it also serves as the display name if none is
    // stored. Without a stored source, an author found in the text gives 'external-ai-journal';
    // with neither, the source is null.
    const entry = {
      ...summarize({ ...page, ...(author && { model: author }) }),
      source: page.source || (author && 'external-ai-journal'),
      content: page.content,
    };
    res.json({ entry, profileId } satisfies JournalEntryAnswer);
  });

  return router;
}

/**
 * Empty strings become null as well as missing values, so a client has one case to handle.
 */
function summarize(page: NotebookPageMeta): JournalEntrySummary {
  const { id, title, createdAt, updatedAt, model, modelDisplayName, source } = page;
  return {
    id,
    title,
    createdAt,
    updatedAt,
    model: model || null,
    modelDisplayName: modelDisplayName || model || null,
    source: source || null,
  };
}

/** Older entries name their author only at the end of the text, in asterisks or as an editor has saved them. */
function findAuthor(content: string): string | null {
  // `*Author model: Some Model *` gives 'Some Model': the name ends at a line break, an asterisk
  // or a tag, and trailing blanks are trimmed. Without the closing mark there is no match and the
  // answer is null.
  const [, author = ''] = /(?:\*|<em>)Author model:\s+([^\s*<][^\n*<]*)(?:\*|<\/em>)/.exec(content) ?? [];
  return author.trim() || null;
}
