/*
 * Gathers the exports and the deletion of a bio behind one button. An export saves the text, then
 * fetches the file from the server, and its failure lands in the document's error for the editor
 * to show. Deleting is left to the caller and stays possible with an empty draft, while the
 * exports are disabled then.
 */
import { Download, MoreHorizontal, Trash2 } from 'lucide-react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { buildExportSlug } from '#shared/writing/writing-export.js';
import { saveDocument } from '../export/save-document.js';
import type { BioDocument } from './bio-document.js';
import { BIOS } from './bio-requests.js';

type BioMenuProps = { document: BioDocument; onDelete: () => void };

/** What can be done with a bio once it is written. */
export function BioMenu({ document, onDelete }: BioMenuProps) {
  const { text } = document;
  const hasDraft = text.state(({ item }) => item.draft.trim() !== '');
  // While an attempt runs, the trigger is busy and leaves out its own icon.
  const { attempt, isRunning } = useAttempts((error) => document.state.setState({ error }));
  // The result of the save decides: if it did not succeed, no file is fetched, as it would lack
  // the latest edits.
  const download = (format: 'md' | 'docx') =>
    attempt('Export failed', async () => {
      // The file is made from what is stored.
      if (!(await text.save())) return;
      // The title is read after the save, so the name fits what was just stored. For "docx" it
      // ends in ".docx", and the path does likewise.
      const name = `${buildExportSlug(text.read().title, 'untitled-bio')}.${format}`;
      await saveDocument(`${BIOS}/${text.id()}/export.${format}`, name);
    });
  return (
    <Menu
      align="end"
      trigger={
        <IconButton label="More" isBusy={isRunning()}>
          {!isRunning() && <MoreHorizontal />}
        </IconButton>
      }
      entries={[
        {
          label: 'Export as Word document',
          icon: <Download />,
          disabled: !hasDraft,
          onSelect: () => void download('docx'),
        },
        {
          label: 'Export as Markdown',
          icon: <Download />,
          disabled: !hasDraft,
          onSelect: () => void download('md'),
        },
        'separator',
        { label: 'Delete…', icon: <Trash2 />, isDanger: true, onSelect: onDelete },
      ]}
    />
  );
}
