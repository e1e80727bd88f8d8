/*
 * Lets the user choose one document and hands it over for extraction, then shows how the run is
 * going. The file waits in local state until the button is pressed, and is checked for ending and
 * size before it gets there. The run itself belongs to the extraction that the caller passes in,
 * whose isRunning switches the dialog between choosing and waiting. Closing the dialog therefore
 * does not stop a run; the Stop button does.
 */
import { FileText } from 'lucide-react';
import { useState } from 'react';
import { LumoraSunIcon } from '#lib/sun/lumora-sun-icon.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { DropZone } from '#lib/ui/drop-zone.js';
import { showToast } from '#lib/window/toast.js';
import type { Errand } from '#lib/work/use-errand.js';
import { DOCUMENT_ENDINGS, isTimelineDocumentFile } from '../document-files.js';

type TimelineDocumentImportDialogProps = {
  /**
   * The progress text takes the place of the file name in the waiting message; null falls back to
   * the name.
   */
  extraction: Errand & { progress: string | null; start: (body: FormData) => Promise<unknown> };
  onClose: () => void;
};

/**
 * That is 26,214,400 bytes, and a file of exactly this size still passes. The messages and the
 * hint say 25 MB in words of their own and must be changed along with it.
 */
const MAX_BYTES = 25 * 1024 * 1024;

/** Looks for events in a document. They become proposals, and nothing else. */
export function TimelineDocumentImportDialog({ extraction, onClose }: TimelineDocumentImportDialogProps) {
  const [file, setFile] = useState<File | null>(null);
  // Taken from the extraction and not kept here, so a dialog opened anew during a run shows the
  // waiting message, although its own file is null.
  const isUploading = extraction.isRunning;

  // Takes the first file and ignores the rest; an empty list changes nothing. A refused file leads
  // to a toast and leaves the state as it was. The ending is compared in lower case, so CV.PDF
  // passes.
  const choose = ([chosen]: File[]) => {
    if (!chosen) return;
    if (!isTimelineDocumentFile(chosen.name)) {
      showToast('Unsupported file type. Use PDF, DOCX, TXT, or MD.', 5000, 'error');
    } else if (chosen.size > MAX_BYTES) {
      showToast('File too large (25 MB max).', 5000, 'error');
    } else setFile(chosen);
  };

  const upload = (document: File) => {
    const body = new FormData();
    body.append('file', document);
    // Nobody waits for the promise here: the dialog learns of start and end through isRunning.
    void extraction.start(body);
  };

  return (
    <Dialog
      isOpen
      title="Extract events from document"
      onClose={onClose}
      footer={
        isUploading ? (
          <>
            <Button
              title="What was found until now waits for review"
              disabled={extraction.isStopping}
              onClick={() => void extraction.stop()}
            >
              {extraction.isStopping ? 'Stopping…' : 'Stop'}
            </Button>
            <Button onClick={onClose}>Work on meanwhile</Button>
          </>
        ) : (
          <>
            <Button onClick={onClose}>Cancel</Button>
            <Button look="primary" disabled={!file} onClick={() => file && upload(file)}>
              Extract events
            </Button>
          </>
        )
      }
    >
      <div className="flex flex-col gap-4 pb-1">
        <p className="text-ink-soft">
          Upload a résumé, CV, or publication history. An LLM pulls dated events (jobs, degrees, publications,
          launches) and queues them for review. Résumés and CVs work especially well because dates are already
          formatted clearly.
        </p>
        {isUploading ? (
          <div role="status" className="flex flex-col items-center gap-2 py-6 text-center">
            <LumoraSunIcon size={100} isWaitingSign />
            <p className="break-words font-medium">
              Extracting events from {extraction.progress ?? file?.name}…
            </p>
            <p className="text-ink-faint text-sm">This may take up to a minute for long documents.</p>
          </div>
        ) : (
          <>
            {file ? (
              <ChosenFile file={file} onReplace={() => setFile(null)} />
            ) : (
              <DropZone
                label="Drop a file or click to browse"
                hint="PDF, DOCX, TXT, or MD · up to 25 MB"
                accept={DOCUMENT_ENDINGS.join(',')}
                onFiles={choose}
              />
            )}
            <p className="text-ink-faint text-sm">
              Proposals are queued for review — nothing is added to your timeline until you approve each one.
              Long documents are processed in chunks, so you may see several LLM calls.
            </p>
          </>
        )}
      </div>
    </Dialog>
  );
}

/**
 * A file of 1536 bytes is shown as 1.5 KB. Browsers give an empty type for files they do not
 * recognise, and the general binary type is displayed in its place; the file that is sent stays as
 * it is.
 */
function ChosenFile({ file, onReplace }: { file: File; onReplace: () => void }) {
  return (
    <div className="flex items-center gap-3 rounded-lg border border-line-strong bg-ground px-4 py-3">
      <FileText aria-hidden className="size-5 shrink-0 text-ink-faint" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium text-sm">{file.name}</p>
        <p className="text-ink-faint text-xs">
          {(file.size / 1024).toFixed(1)} KB · {file.type || 'application/octet-stream'}
        </p>
      </div>
      <Button size="small" onClick={onReplace}>
        Replace
      </Button>
    </div>
  );
}
