import { shortenText } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { runAs } from '#store/privacy/audience.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { toPlainLine } from '../../../knowledge/notebook/plain-line.js';
import type { NeedsYes } from '../../../tools/consent/ask-first.js';
import type { ToolTurn } from '../tool-types.js';

type Services = {
  notebookManager: Pick<NotebookManager, 'getPage'>;
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'findRepetition'>;
  activeProfileId: string;
};

const MAX_SHOWN_LENGTH = 500;

/** Asks before private things are written into a page that programs outside may read. */
export function createShareQuestion(services: Services): NeedsYes<ToolTurn> {
  const { notebookManager, memoryManager, activeProfileId } = services;
  return async ({ pageId, title, newContent, replace }, { conversation }) => {
    const getPage = () => notebookManager.getPage(activeProfileId, textOf(pageId)).catch(() => null);
    const page = await runAs('outside', getPage);
    const text = toPlainLine([title, newContent, replace].map(textOf).join(' '));
    if (!page || !text.trim()) return null;
    const asked = conversation.messages.findLast(({ role }) => role === 'user')?.content ?? '';
    // What stands there already is no news.
    const question = `${asked} ${toPlainLine(page.content)}`;
    const { madeFrom } = await memoryManager.findRepetition({ question, answer: text });
    const { isShared } = await readPrivacyMarks(memoryManager.baseMemoryPath);
    if (isShared({ madeFrom })) return null;
    return {
      title: 'Write something private into a shared page?',
      message: `Other programs may read “${page.title}”. Lumora would write into it what you keep from them:\n\n“${shortenText(text, MAX_SHOWN_LENGTH)}”`,
      confirmLabel: 'Write it',
    };
  };
}
