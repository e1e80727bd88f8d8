/*
 * Builds the menu entries for an interest from its archived state: an active one can only be
 * archived, an archived one restored or deleted for good. Archiving happens at once and can be
 * undone, while deleting asks first.
 */
import { Archive, ArchiveRestore, Trash2 } from 'lucide-react';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { confirm } from '#lib/window/confirm.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { InterestItem } from '#shared/news/interests.js';
import type { Interests } from './use-interests.js';

/** What can be done with an interest as a whole. Only archived ones can be deleted. */
export function listInterestActions(
  interest: InterestItem,
  { setArchived, remove }: Pick<Interests, 'setArchived' | 'remove'>,
): RowAction[] {
  const { title, archived } = interest;
  if (!archived) {
    const archive = async () => {
      // A falsy answer means that it was not archived, so no undo is offered for it.
      if (!(await setArchived(interest, true))) return;
      offerUndo(`“${title}” is archived`, () => setArchived(interest, false));
    };
    return [
      { label: 'Archive (soft delete; keep in file)', icon: <Archive />, onSelect: () => void archive() },
    ];
  }
  const askToRemove = () =>
    void confirm({
      title: `Permanently delete "${title}"?`,
      message: 'Archive is usually safer.',
      confirmLabel: 'Delete',
      isDestructive: true,
      // Runs only once the user has confirmed.
      work: () => remove(interest),
    });
  return [
    { label: 'Unarchive', icon: <ArchiveRestore />, onSelect: () => void setArchived(interest, false) },
    { label: 'Delete permanently', icon: <Trash2 />, isDanger: true, onSelect: askToRemove },
  ];
}
