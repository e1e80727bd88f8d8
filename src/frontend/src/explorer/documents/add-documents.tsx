import { useState } from 'react';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { DropZone } from '#lib/ui/drop-zone.js';
import { documentImports, importDocuments, NO_FACTS } from '../../imports/documents/document-imports.js';
import { DOCUMENTS_PATH } from './change-documents.js';

type AddDocumentsProps = { isFirst?: boolean; onAdded: () => void };

/** Takes files into the library where it is shown. */
export function AddDocuments({ isFirst, onAdded }: AddDocumentsProps) {
  const [isOpen, setIsOpen] = useState(false);
  const isRunning = documentImports.useWork()?.isRunning ?? false;

  async function add(files: File[]): Promise<void> {
    setIsOpen(false);
    // Files speak for themselves. The importer's own screen takes more than that.
    await importDocuments(files, NO_FACTS);
    await reloadAnswers(DOCUMENTS_PATH);
    onAdded();
  }

  return (
    <>
      <Button look={isFirst ? 'primary' : 'secondary'} isBusy={isRunning} onClick={() => setIsOpen(true)}>
        {isRunning ? 'Adding documents…' : 'Add documents'}
      </Button>
      <Dialog
        title="Add documents"
        description="Their text is kept on this computer, and your files stay as they are. With an OpenAI key, their beginning is sent to OpenAI for a summary."
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
      >
        <div className="pb-5">
          <DropZone
            label="Drop documents here or click to browse"
            hint="PDF, Word, RTF, Markdown, web pages and other texts, up to 100 MB each"
            isMultiple
            onFiles={(files) => void add(files)}
          />
        </div>
      </Dialog>
    </>
  );
}
