/*
 * Offers the open piece as a clipboard copy or as a file in one of three formats, and closes once
 * that has worked. The work itself is done by useExport, whose two functions resolve to whether
 * they succeeded; the dialog keeps only the choices and the outcome. File name and date prefix are
 * derived anew on each render from the piece and the checkbox. On failure the dialog stays open
 * and shows the error held in the writing state.
 */
import { Check, ClipboardCopy, FileCode, FileText, FileType } from 'lucide-react';
import { useState } from 'react';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Dialog } from '#lib/ui/dialog.js';
import { Notice } from '#lib/ui/notice.js';
import { localDay } from '#shared/values/local-day.js';
import { buildExportSlug, validateDatePrefix } from '#shared/writing/writing-export.js';
import { usePiece, useWritingState } from '../state/use-writing.js';
import { ExportCard } from './export-card.js';
import { FinalizeNotice } from './finalize-notice.js';
import { type FileEnding, useExport } from './use-export.js';

/**
 * "as const" keeps each ending a literal type, so it can be passed to save as a FileEnding. The
 * rest of an entry is spread into its card.
 */
const FILES = [
  {
    ending: 'docx',
    icon: <FileText />,
    description:
      'Word document. Useful for PR distribution services (PR Newswire, Business Wire) that expect .docx uploads, and for handing off to PR teams or clients who work in Word. Uses the finalized form (with press release tail or blog FAQ) when Finalize has run.',
  },
  {
    ending: 'pdf',
    icon: <FileType />,
    description:
      'PDF document. Useful for embargoed press releases (journalists prefer fixed-format files), email pitches with a stable rendered attachment, archival, and any client share-out where you want a non-editable copy.',
  },
  {
    ending: 'md',
    icon: <FileCode />,
    description:
      'The raw Markdown source, for version control, static-site generators (Hugo, Jekyll, Astro) and blog platforms that take Markdown.',
  },
] as const;

/** So long "Copied!" can be read before the dialog goes. */
const COPIED_MS = 900;

/** The open piece for other programs: on the clipboard or as a file. */
export function PieceExportDialog({ onClose }: { onClose: () => void }) {
  const piece = usePiece();
  const error = useWritingState((state) => state.error);
  const { copyForDocs, download, isExporting } = useExport();
  const [hasPrefix, setHasPrefix] = useState(false);
  const [isCopied, setIsCopied] = useState(false);
  // The export state is shared by all file cards, so this remembers which one was clicked: all are
  // disabled during an export, but only that one spins.
  const [chosen, setChosen] = useState<FileEnding | null>(null);
  // The studio may still tell of something that failed before.
  const [hasFailed, setHasFailed] = useState(false);

  // Only a press release can bring its own date; for other types the empty string leads to today's
  // date below.
  const releaseDay = piece.writingType === 'press_release' ? validateDatePrefix(piece.releaseDate) : '';
  // Worked out even with the checkbox off, because the hint shows the prefix that would be added.
  const datePrefix = releaseDay || localDay(Date.now());
  // Empty parts are filtered out, so no stray hyphen remains. With the prefix 2025-03-04 and the
  // slug tea-news the name is 2025-03-04-tea-news; with the box unchecked it is tea-news.
  const name = [hasPrefix && datePrefix, buildExportSlug(piece.title)].filter(Boolean).join('-');

  const copy = async () => {
    const isDone = await copyForDocs();
    // Set on success too, so a copy that works takes away the notice of an earlier failure.
    setHasFailed(!isDone);
    if (!isDone) return;
    setIsCopied(true);
    // The delay leaves the changed icon and title on screen for a moment; a download closes the
    // dialog without one.
    setTimeout(onClose, COPIED_MS);
  };
  const save = async (ending: FileEnding) => {
    // Set before the download starts, so the spinner appears on the right card from the beginning.
    setChosen(ending);
    // Hides the notice of an earlier try while the new one runs.
    setHasFailed(false);
    // The prefix is passed separately as well as inside the file name, and is an empty string when
    // the box is unchecked. The name gets its ending here, just as the card shows it.
    if (await download(ending, hasPrefix ? datePrefix : '', `${name}.${ending}`)) onClose();
    else setHasFailed(true);
  };

  return (
    <Dialog
      isOpen
      title={`Export "${piece.title.trim() || 'untitled'}"`}
      description="Four paths, four downstream uses. Pick whichever matches where this is going."
      closeLabel="Close export modal"
      onClose={onClose}
    >
      <div className="flex flex-col gap-4 pt-1 pb-5">
        <FinalizeNotice piece={piece} />
        {hasFailed && error && <Notice tone="bad">{error}</Notice>}
        <Checkbox
          label="Prefix filename with date"
          isChecked={hasPrefix}
          onChange={setHasPrefix}
          hint={
            <>
              Adds <code className="font-mono">{datePrefix}-</code> to the start of the filename — convention
              for static-site generators (Hugo, Jekyll, Astro) and for PR distribution workflows.{' '}
              {releaseDay ? 'Uses the release date you set.' : "Uses today's date."} No effect on the
              clipboard option.
            </>
          }
        />
        <div className="grid gap-2">
          <ExportCard
            icon={isCopied ? <Check className="text-good" /> : <ClipboardCopy />}
            title={isCopied ? 'Copied! Paste anywhere' : 'Copy for Google Docs'}
            description="Paste into Google Docs, Word, Gmail, Outlook, Notion, Substack, or any rich-text editor — headings, bullets, links, and bold/italic all survive the paste. Includes Meta Title + Description as a header block when Finalize has run."
            onSelect={() => void copy()}
          />
          {FILES.map(({ ending, ...card }) => (
            <ExportCard
              key={ending}
              title={`Download .${ending}`}
              fileName={`${name}.${ending}`}
              isBusy={isExporting && chosen === ending}
              disabled={isExporting}
              onSelect={() => void save(ending)}
              {...card}
            />
          ))}
        </div>
      </div>
    </Dialog>
  );
}
