/*
 * Makes a notebook page from a piece and then notes the page's id on the piece. The page has to
 * come first, because its id exists only once it is created. The answer carries both the new page
 * and the changed piece.
 */
import { Router } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { findHeadline } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PublishAnswer } from '#shared/writing/writing-sources.js';
import { onFailure } from '../../../utils/system/http/refusal.js';
import {
  answerPiece,
  changePiece,
  findPiece,
  openWriting,
  readPathId,
  type WritingContext,
} from '../writing-context.js';

/** Copies a draft into the notebook, where it is found like any other page. Each time makes a new page. */
export function createPublishRoutes(context: WritingContext) {
  const { notebookManager, activeProfileId } = context;
  return Router().post(
    '/content/pieces/:id/publish-to-notebook',
    onFailure({ error: 'Failed to publish to Notebook' }),
    async (req, res) => {
      const files = openWriting(context);
      const id = readPathId(req);
      const source = await findPiece(files, id);
      // A missing or blank domain becomes "Writing".
      const domain = textOf(recordOf(req.body).domain).trim() || 'Writing';
      const page = await notebookManager.createPage(
        activeProfileId,
        domain,
        null,
        titleOf(source),
        withoutTitle(source),
      );
      // The id is set on the piece that `changePiece` hands over, not on `source`, which was read
      // before the page was made.
      const piece = await changePiece(files, id, (current) => {
        current.publishedNotebookPageId = page.id;
      });
      const answer: PublishAnswer = { success: true, page, piece };
      res.json(await answerPiece(files, req, answer));
    },
  );
}

/** The page has its title above the text. */
function withoutTitle({ title, draft, writingType }: WritingPiece): string {
  const headline = findHeadline(draft, writingType);
  // The headline is dropped only if it equals the trimmed title and nothing but a single `#` and
  // blanks stand before it. With the title "Tides", "# Tides" is taken off the top; "## Tides", or
  // a headline below other text, stays.
  const isFirst = headline?.title === title.trim() && /^\s*#\s*$/.test(draft.slice(0, headline.start));
  return isFirst ? draft.slice(headline.end).trimStart() : draft;
}

function titleOf({ title, writingType, createdAt }: WritingPiece): string {
  // The day follows the locale and time zone of the process that runs this, not those of the
  // reader.
  const day = new Date(createdAt).toLocaleDateString();
  return title.trim() || `Untitled ${writingType || 'piece'} — ${day}`;
}
