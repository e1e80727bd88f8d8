/*
 * Builds the check that decides whether a page edit must first be put to the user. It looks the
 * page up as an outside reader would, gathers the words that the edit brings in, and asks about
 * private content and, for pages of the decisions domain, about the change itself. Null stands for
 * no question.
 */
import { textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { runAs } from '#store/privacy/audience.js';
import { DECISIONS_DOMAIN } from '../../../agents/decisions/decision-page.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { toPlainLine } from '../../../knowledge/notebook/plain-line.js';
import type { NeedsYes } from '../../../tools/consent/ask-first.js';
import { askToTellOthers, joinQuestions } from '../../../tools/consent/ask-to-tell-others.js';
import { askIfLed } from '../../../tools/consent/outside-texts.js';
import { readQuestion, type ToolTurn } from '../tool-types.js';

type Services = {
  notebookManager: Pick<NotebookManager, 'getPage'>;
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'findRepetition'>;
  activeProfileId: string;
};

/** Asks before private things are written into a page that programs outside may read, or others have a decision changed. */
export function createShareQuestion(services: Services): NeedsYes<ToolTurn> {
  const { notebookManager, memoryManager, activeProfileId } = services;
  return async ({ pageId, title, newContent, replace }, { conversation }) => {
    // A failed lookup counts as no page, so it ends without a question instead of an error.
    const getPage = () => notebookManager.getPage(activeProfileId, textOf(pageId)).catch(() => null);
    const page = await runAs('outside', getPage);
    // Tools with different arguments share this check, so their possible texts are joined. `find`
    // is left out, as it adds nothing to the page.
    const text = toPlainLine([title, newContent, replace].map(textOf).join(' '));
    if (!page || !text.trim()) return null;
    // What stands there already is no news.
    const known = `${readQuestion(conversation)} ${toPlainLine(page.content)}`;
    return joinQuestions(
      await askToTellOthers(memoryManager, { place: `“${page.title}”`, text, known }),
      // Coding assistants go by it.
      page.breadcrumb.domain === DECISIONS_DOMAIN
        ? askIfLed({ title: `Change “${page.title}”?`, message: `“${text}”`, confirmLabel: 'Change it' })
        : null,
    );
  };
}
