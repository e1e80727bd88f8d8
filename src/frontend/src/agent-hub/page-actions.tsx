/*
 * Builds the row actions for a record that is a page of the notebook: opening it there, and
 * deleting it after a confirmation. The page id and its owner go into the delete request, while
 * isOwn decides about the first action alone, so a partner's page can still be deleted.
 */
import { NotebookPen, Trash2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';

type Page = { pageId: string; profileId: string; title: string };

/** Decisions and journal entries are pages of the notebook: there they are corrected. */
export function listPageActions({ pageId, profileId, title }: Page, isOwn: boolean): RowAction[] {
  const remove = async () => {
    const isGone = await confirm({
      title: `Delete “${title}”?`,
      message: 'It goes from the notebook, too. This cannot be undone.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () =>
        sendJson(
          'DELETE',
          `/api/notebook/pages/${encodeURIComponent(pageId)}?profileId=${encodeURIComponent(profileId)}`,
        ),
    });
    // Without a confirmed deletion there is neither a toast nor a reload.
    if (!isGone) return;
    showToast(`“${title}” is deleted`);
    // The same page may be on show as a decision, as a journal entry and in the notebook, so the
    // answers of all three are loaded anew.
    await reloadAnswers('/api/decisions/', '/api/journal/', '/api/notebook/');
  };
  return [
    // The notebook shows the pages of the open profile alone.
    ...(isOwn
      ? [
          {
            label: 'Open in the notebook',
            icon: <NotebookPen />,
            onSelect: () => raise('kestrelbay:open-notebook', { pageId }),
          },
        ]
      : []),
    { label: 'Delete', icon: <Trash2 />, isDanger: true, onSelect: () => void remove() },
  ];
}
