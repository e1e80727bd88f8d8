/*
 * Puts the export and import of graph files behind two top bar buttons. Export only opens the
 * dialog, which does the rest. Import clicks a hidden file input, whose change event passes the
 * chosen file to importGraphFile along with the parent's callbacks. A file that is refused as
 * invalid is explained in a dialog of its own, while any other failure is logged and shown as a
 * toast.
 */
import { Download, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { toastFailure } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { InvalidGraphFile } from '../../transcripts/graph-file.js';
import { importGraphFile } from '../../transcripts/import-graph.js';
import type { ImportPlaceholderInfo } from '../../transcripts/import-note.js';
import { TopBarIconButton } from '../top-bar/top-bar-icon-button.js';
import { ExportDialog } from './export-dialog.js';

type GraphFileButtonsProps = {
  project?: ProjectEntry;
  onSwitchProject: (projectId: string) => void;
  /** Null when the import came to nothing. */
  onOmissions: (info: ImportPlaceholderInfo | null) => void;
};

export function GraphFileButtons({ project, onSwitchProject, onOmissions }: GraphFileButtonsProps) {
  const [isExporting, setIsExporting] = useState(false);
  // Both the message and the open state of the refusal dialog: null keeps it closed, and OK sets
  // it back to null.
  const [refusal, setRefusal] = useState<string | null>(null);
  const fileInput = useRef<HTMLInputElement>(null);

  async function importFile(file: File): Promise<void> {
    try {
      await importGraphFile(file, { onOmissions, onSwitchProject });
    } catch (error) {
      // Stands before the branch because both kinds of failure need it, and the invalid file
      // returns early.
      onOmissions(null);
      // Here the message describes the file itself, so it waits in a dialog until the user closes
      // it.
      if (error instanceof InvalidGraphFile) {
        setRefusal(error.message);
        return;
      }
      console.error('[TopBar] The import failed:', error);
      toastFailure(error, 'Import failed');
    }
  }

  return (
    <>
      <TopBarIconButton
        icon={Upload}
        label="Export"
        title="Export the current graph"
        color="cyan"
        onClick={() => setIsExporting(true)}
      />
      <TopBarIconButton
        icon={Download}
        label="Import"
        title="Import a graph file"
        color="amber"
        onClick={() => fileInput.current?.click()}
      />
      <input
        ref={fileInput}
        type="file"
        accept="application/json"
        hidden
        onChange={({ target }) => {
          // Take the file out first: clearing the value below also empties the input's file list.
          // The File object stays usable after that.
          const file = target.files?.[0];
          // The same file can then be chosen again.
          target.value = '';
          // Nothing happens when no file was picked. The promise can be left alone because
          // importFile catches what the import throws.
          if (file) void importFile(file);
        }}
      />
      <ExportDialog isOpen={isExporting} onClose={() => setIsExporting(false)} project={project} />
      <Dialog
        isOpen={refusal !== null}
        width="small"
        title="This file cannot be imported"
        description={refusal ?? ''}
        onClose={() => setRefusal(null)}
        footer={<Button onClick={() => setRefusal(null)}>OK</Button>}
      />
    </>
  );
}
