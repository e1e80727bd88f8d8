/*
 * Lets an external AI append one page to the journal of the active profile. The handler first
 * checks title, text and actor, then resolves profile, client and author, and last creates the
 * page. Every check comes before the write, so a refused request leaves no page behind.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { toLine } from '#shared/texts/to-line.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';
import { JOURNAL_DOMAIN } from './journal.js';

type ExternalJournalContext = Pick<
  RouteContext,
  'settingsManager' | 'activeProfileId' | 'notebookManager' | 'clock'
>;

/** The one thing that outside AIs may write: how a session went. Each entry says who wrote it. */
export function createExternalJournalRoutes(context: ExternalJournalContext) {
  const { notebookManager, clock = systemClock } = context;

  return Router().post('/external-journal/append', async (req, res) => {
    const { content, body, model, authorModel, modelDisplayName, ...request } = recordOf(req.body);
    const title = textOf(request.title);
    // `content` wins over `body` when both are filled. Text of nothing but spaces is trimmed to an
    // empty string and refused below.
    const text = (textOf(content) || textOf(body)).trim();
    if (!title.trim()) {
      throw new Refusal(400, 'title is required (recommended format: "YYYY-MM-DD - <short title>")');
    }
    if (!text) throw new Refusal(400, 'content (or body) is required — the markdown body of the entry');
    if (req.kestrelbayActor !== 'external-ai') {
      throw new Refusal(
        403,
        'This endpoint is reserved for external-ai actors via the kestrelbay-external MCP bridge. Direct calls without the X-Kestrelbay-Actor header are rejected.',
      );
    }

    const profileId = resolveActiveProfileId(req, context);
    // Client and author each have one line in the footer, so they go through `toLine` first.
    const clientId = toLine(req.kestrelbayClientId ?? '') || 'unknown-client';
    const author = toLine(textOf(model)) || toLine(textOf(authorModel)) || 'unknown-model';
    const timestamp = new Date(clock.now()).toISOString();
    const footer = [
      '---',
      '*Written by external AI partner via kestrelbay-external bridge.*',
      `*Author model: ${author}*`,
      `*Client ID: ${clientId}*`,
      `*Timestamp: ${timestamp}*`,
    ];
    // The blank line between text and footer matters: in Markdown, `---` directly below a line of
    // text would turn that line into a heading.
    const page = await notebookManager.createPage(
      profileId,
      JOURNAL_DOMAIN,
      null,
      title,
      `${text}\n\n${footer.join('\n')}\n`,
      [],
      {
        model: author,
        modelDisplayName: toLine(textOf(modelDisplayName)) || author,
        source: 'external-ai-journal',
      },
    );
    // `author` is the resolved name, so a caller that sent no model sees `unknown-model` here, as
    // in the footer.
    res.json({
      success: true,
      pageId: page.id,
      title,
      profileId,
      domain: JOURNAL_DOMAIN,
      author,
      clientId,
      timestamp,
    });
  });
}
