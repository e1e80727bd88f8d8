/*
 * Offers a bio's draft for copying or as a Markdown or Word file. Copying takes the text as it
 * stands in the window, while a download saves first and then fetches the file from the server.
 * Failures of both go into the document's error, where the editor shows them.
 */
import { Copy, Download } from 'lucide-react';
import { buildExportSlug } from '../../../../shared/writing-export.js';
import { copyText } from '../../lib/copy-text.js';
import { saveFromServer } from '../../lib/save-from-server.js';
import { showToast } from '../../lib/toast.js';
import { Button } from '../../lib/ui/button.js';
import { Menu } from '../../lib/ui/menu.js';
import { useAttempts } from '../../lib/use-attempts.js';
import type { BioDocument } from './bio-document.js';
import { BIOS } from './bio-requests.js';

export function BioExportMenu({ document }: { document: BioDocument }) {
  const { text } = document;
  // Selects a boolean, so typing redraws the menu when the draft turns empty or stops being so,
  // not at each letter.
  const hasDraft = text.state(({ item }) => item.draft.trim() !== '');
  const { attempt, isRunning } = useAttempts((error) => document.state.setState({ error }));

  const copy = async () => {
    // `copyText` answers with whether it worked, so a refusal is handled below and not by a catch.
    const isCopied = await copyText(text.read().draft);
    if (isCopied) showToast('Copied', 2000, 'success');
    else document.state.setState({ error: 'The clipboard cannot be written. Select the text and copy it.' });
  };
  const download = (format: 'md' | 'docx') =>
    attempt('Export failed', async () => {
      // The file is made from what is stored.
      if (!(await text.save())) return;
      // The format serves as ending and as path: "docx" asks for `export.docx` under the bio's id.
      const name = `${buildExportSlug(text.read().title, 'untitled-bio')}.${format}`;
      await saveFromServer(`${BIOS}/${text.id()}/export.${format}`, name);
    });

  return (
    <Menu
      align="end"
      trigger={
        <Button isBusy={isRunning()} disabled={!hasDraft}>
          Export
        </Button>
      }
      entries={[
        { label: 'Copy text', icon: <Copy />, onSelect: () => void copy() },
        { label: 'Markdown (.md)', icon: <Download />, onSelect: () => void download('md') },
        { label: 'Word (.docx)', icon: <Download />, onSelect: () => void download('docx') },
      ]}
    />
  );
}
