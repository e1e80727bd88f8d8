/*
 * Builds the tools with which the assistant reads a notebook page, rewrites it whole, swaps one
 * passage or swaps one section. A call first has its arguments checked. Both partial edits then go
 * through editPage, which reads the page afresh and applies a transform, while the full rewrite
 * reads the old content itself; all three edits end in writePage, which sends a hash of the old
 * text along and announces the change. The handlers share knownPages, where reads and edits note
 * what the model has seen, and which the full rewrite consults before it writes. guard turns
 * failures into messages for the model.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import { errorMessage, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { NotebookManager, PageUpdates } from '../../../knowledge/notebook/notebook-types.js';
import { TextChangedError } from '../../../system/texts/replace-text.js';
import { readFlag } from '../../../tools/catalogue/arguments.js';
import { describePage, findPage, readPageTool } from '../../../tools/catalogue/notebook-tools.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { createShareQuestion } from './ask-to-share.js';
import { createKnownTexts } from './known-texts.js';
import { replacePageSection } from './replace-page-section.js';
import { readPassage, replacePassage } from './replace-passage.js';
import { readSection } from './section.js';
import { countStructuralTags, warnOfFormatLoss } from './structural-tags.js';

/**
 * createNotebookTools itself uses the notebook manager and the profile id; the services also go
 * whole to createShareQuestion and findPage, so a field that looks unused here may still be needed
 * there.
 */
type NotebookServices = {
  notebookManager: Pick<NotebookManager, 'getPage' | 'updatePage'>;
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'findRepetition'>;
  activeProfileId: string;
};

/**
 * What an edit carries along from its arguments to its end: tool and summary go into the event of
 * the turn, and failure is the opening of the message when something unexpected goes wrong.
 */
type Edit = { pageId: string; tool: string; summary: string; failure: string };

/**
 * replacePassage puts both texts into its error: "find text not found in the current page
 * content." is followed by the advice.
 */
const CURRENT_PAGE = {
  name: 'current page content',
  advice:
    'Re-read the page via read-notebook-page and check whitespace + punctuation; the match is byte-sensitive. Notebook content is HTML — if your target sits inside a paragraph tag, include the `<p>` or other surrounding tags in find.',
};

/**
 * guard answers with this text when the write ends in a TextChangedError.
 */
const CHANGED_PAGE =
  'The page was changed at this very moment. Nothing was written. Read it again via read-notebook-page, and keep what has been added.';

/** Plain text does not show it, and whoever has read nothing else would drop it. */
const MORE_THAN_TEXT = /<(?:img|a|table|s|del|sup|sub)\b|<li[^<>]*\sdata-checked/i;

const pageId = text('Exactly the `page.id` of the view context, or an id from a search');
const summary = text('A short caption of the edit. Recommended');

/** The assistant edits the page that is open in the notebook. */
export function createNotebookTools(services: NotebookServices): ToolFamily {
  // The profile id is taken once here, so that a family of tools stays with the profile it was
  // created for.
  const { notebookManager, activeProfileId } = services;
  const askToShare = createShareQuestion(services);
  const knownPages = createKnownTexts({
    name: 'page',
    readTool: 'read-notebook-page',
    partTools:
      'read-notebook-page with `asHtml` to see all of it, or find_and_replace_in_notebook_page or replace_notebook_section',
  });

  async function readNotebookPage(args: JsonRecord, turn: ToolTurn) {
    // findPage and describePage do the reading itself; what is added here is the note of whether
    // the model has now seen the page in full.
    const page = await findPage(args, services);
    const answer = await describePage(page, args);
    // A page with a table, link, image or checklist counts as shown only when it was asked for as
    // HTML. For "<p>Hi</p>" the plain text is enough.
    const isShown = readFlag(args, 'asHtml') || !MORE_THAN_TEXT.test(page.content);
    // A start of 0 is falsy and still counts as a read from the beginning; any later start, or a
    // clipped answer, makes the read a partial one.
    const isWhole = isShown && !answer.clipped && !args.start;
    // A partial read is noted as null instead of the content, so that it does not pass for
    // knowledge of the whole page. The answer is spread last and wins where names clash.
    return { ...knownPages.note(turn, page.id, isWhole ? page.content : null), ...answer };
  }

  async function updateNotebookPage(args: JsonRecord, turn: ToolTurn) {
    const edit = readEdit(args, 'update_notebook_page', 'Failed to update notebook page', 'Lumora edit');
    const { newContent, title } = args;
    // Only the type is checked, since an empty string is a valid way to clear the page.
    if (typeof newContent !== 'string') {
      throw new ToolError('newContent is required (use an empty string to clear the page).');
    }
    // A read that fails or finds no page does not end the call here: the old content then counts
    // as empty, and the steps below go on with that.
    const old = await notebookManager.getPage(activeProfileId, edit.pageId).catch(() => null);
    const oldContent = old?.content ?? '';
    // Must stay ahead of writePage: a throw at this point leaves the page as it was.
    knownPages.require(turn, edit.pageId, oldContent);
    const priorStructuralTags = countStructuralTags(oldContent);
    const newStructuralTags = countStructuralTags(newContent);
    // A missing or blank title becomes an empty string, whose spread below adds no field, so that
    // the update names no title at all.
    const newTitle = textOf(title).trim();
    // The hash is of the content that was read above, not of the new one: it tells the write which
    // text this edit started from.
    const page = await writePage(edit, turn, {
      content: newContent,
      baseHash: await hashText(oldContent),
      ...(newTitle && { title: newTitle }),
    });
    // The model wrote this text in full, so the new content is noted as known without another
    // read.
    return {
      ...knownPages.note(turn, edit.pageId, newContent),
      success: true,
      pageId: edit.pageId,
      summary: edit.summary,
      newContentLength: newContent.length,
      title: page.title,
      domain: page.breadcrumb.domain,
      priorStructuralTags,
      newStructuralTags,
      warning: warnOfFormatLoss(priorStructuralTags, newStructuralTags),
    };
  }

  /** Changes a part of the page, whatever else has been written in it meanwhile. */
  async function editPage(edit: Edit, turn: ToolTurn, transform: (content: string) => string) {
    // The read runs under guard, so that a failing store is reported with the words of this edit,
    // while "Page not found" passes through as it is.
    const { content } = await guard(edit, async () => {
      const page = await notebookManager.getPage(activeProfileId, edit.pageId);
      if (!page) throw new ToolError(`Page not found: ${edit.pageId}`);
      return page;
    });
    // The transform gets the same content that is hashed for the write. It runs outside of guard,
    // so its own errors reach the caller unchanged, and nothing has been written by then.
    const newContent = transform(content);
    const page = await writePage(edit, turn, { content: newContent, baseHash: await hashText(content) });
    // Both texts are handed over, because an edit of a part does not show that the model knows the
    // rest of the page.
    return {
      ...knownPages.noteEdit(turn, edit.pageId, { before: content, after: newContent }),
      success: true,
      pageId: edit.pageId,
      summary: edit.summary,
      oldLength: content.length,
      newLength: newContent.length,
      title: page.title,
      domain: page.breadcrumb.domain,
    };
  }

  async function writePage(edit: Edit, turn: ToolTurn, updates: PageUpdates & { content: string }) {
    const { pageId, summary, tool } = edit;
    // isRewritten comes after the spread, so that no update can override it.
    const page = await guard(edit, () =>
      notebookManager.updatePage(activeProfileId, pageId, { ...updates, isRewritten: true }),
    );
    // Sent after the write has resolved; a failed write throws before this and announces nothing.
    turn.writeEvent({
      type: 'page-updated',
      pageId,
      summary,
      newContentLength: updates.content.length,
      tool,
    });
    return page;
  }

  return {
    view: 'notebook',
    place: 'the Notebook',
    runsAnywhere: true,
    tools: [
      { ...readPageTool, needsYes: false, run: readNotebookPage },
      {
        name: 'update_notebook_page',
        description:
          'Replaces the whole content of a notebook page. Call it only when the user explicitly asks you to edit or rewrite the page; never infer that from a question. Read the page as HTML first, and keep its headings, lists and emphasis. Its title stays unless you give one. For small edits use `find_and_replace_in_notebook_page` or `replace_notebook_section`. Afterwards confirm briefly what changed.',
        parameters: describeParameters(
          {
            pageId,
            newContent: text('The complete new HTML of the page, which replaces the old one in full'),
            title: text('A new title; the page keeps its own when left out'),
            summary,
          },
          ['pageId', 'newContent'],
        ),
        needsYes: askToShare,
        run: updateNotebookPage,
      },
      {
        name: 'find_and_replace_in_notebook_page',
        description:
          'Replaces one exact passage of a notebook page, for small edits that the user has approved. The passage must occur exactly once: when you are told otherwise, read the page with `read-notebook-page` and take in more of the text around it. Where the passage is formatted, `find` and `replace` hold its HTML tags, such as the whole paragraph element; for unformatted prose, plain text will do. For most of a page use `update_notebook_page`, for a whole section `replace_notebook_section`.',
        parameters: describeParameters(
          {
            pageId,
            find: text('The exact text, also in its tags, blanks and punctuation, so long that it is unique'),
            replace: text('What stands there afterwards; an empty text deletes the passage'),
            summary,
          },
          ['pageId', 'find', 'replace'],
        ),
        needsYes: askToShare,
        run(args, turn) {
          const edit = readEdit(
            args,
            'find_and_replace_in_notebook_page',
            'Failed to find-and-replace in notebook page',
            'Lumora find/replace edit',
          );
          const passage = readPassage(args);
          // With find "cat" and replace "dog", "<p>cat</p>" becomes "<p>dog</p>"; a page with two
          // cats is refused before anything is written.
          return editPage(edit, turn, (content) => replacePassage(content, passage, CURRENT_PAGE));
        },
      },
      {
        name: 'replace_notebook_section',
        description:
          'Replaces what stands under one heading of a notebook page, up to the next heading of the same or a higher level; deeper headings belong to the section. The heading itself stays. For tiny edits use `find_and_replace_in_notebook_page`.',
        parameters: describeParameters(
          {
            pageId,
            heading: text(
              'The heading as Markdown writes it, such as `## My Section`. The number of hashes is its level in the HTML of the page',
            ),
            newContent: text('The new HTML of the section, without the heading'),
            summary,
          },
          ['pageId', 'heading', 'newContent'],
        ),
        needsYes: askToShare,
        async run(args, turn) {
          // The usual summary is left empty here, because the fallback below names the heading,
          // which is known only after readSection.
          const edit = readEdit(args, 'replace_notebook_section', 'Failed to replace notebook section', '');
          const section = readSection(args);
          // For "## Plans" the level is 2 and the title "Plans", which makes the fallback summary:
          // Lumora rewrote "Plans" section.
          const { title: heading, level: headingLevel } = section;
          const summary = edit.summary || `Lumora rewrote "${heading}" section`;
          const answer = await editPage({ ...edit, summary }, turn, (content) =>
            replacePageSection(content, section),
          );
          return { ...answer, headingLevel, heading };
        },
      },
    ],
  };
}

function readEdit(args: JsonRecord, tool: string, failure: string, usualSummary: string): Edit {
  const pageId = textOf(args.pageId);
  // Blanks count for this check alone; the id is passed on untrimmed.
  if (!pageId.trim()) throw new ToolError('pageId is required.');
  // Trimming comes after the cut, so a summary of nothing but blanks ends up empty and gives way
  // to the usual one.
  return { pageId, tool, failure, summary: cutText(textOf(args.summary), 200).trim() || usualSummary };
}

async function guard<T>({ failure }: Edit, work: () => Promise<T>): Promise<T> {
  try {
    // The await is needed: a promise returned without it would reject outside of this try, and its
    // error would miss the translation below.
    return await work();
  } catch (error) {
    // Checked first, since a ToolError already speaks to the model and would otherwise get the
    // failure text put in front of it.
    if (error instanceof ToolError) throw error;
    if (error instanceof TextChangedError) throw new ToolError(CHANGED_PAGE);
    throw new ToolError(`${failure}: ${errorMessage(error)}`);
  }
}
