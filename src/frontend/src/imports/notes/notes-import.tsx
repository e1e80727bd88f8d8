/*
 * Lays out two ways for notes to come in: a folder of Markdown files, and notebook archives that
 * are kept and listed. The state of the folder import is handed in by the parent, while that of
 * the archives is read from the module's shared list. Each way shows its own notice once it is at
 * rest and locks its own input while it runs, so one can be started while the other is at work.
 */
import { Button } from '#lib/ui/button.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { DropZone } from '#lib/ui/drop-zone.js';
import { openView } from '#lib/window/navigation.js';
import { FolderField } from '../folder-field.js';
import { GuideStep } from '../guide-step.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { ExporterProgram } from './exporter-program.js';
import type { MarkdownImport } from './markdown-imports.js';
import { describeNotebooks, importNotebooks, notebookImports } from './notebook-imports.js';

/** Notes from OneNote and other programs that can write Markdown. */
export function NotesImport({ markdown }: { markdown: MarkdownImport }) {
  // There may be no state yet, which is why it is read with care below: no notice is shown then,
  // and the drop zone stays open because its disabled flag is undefined.
  const notebooks = notebookImports.useWork();
  // The Markdown outcome is already null during a run, so its presence is enough to show the
  // notice. The notebooks need the check on isRunning, since their description is made here and
  // would otherwise tell of a half-finished list as if it were done.
  return (
    <div>
      {markdown.outcome && (
        <OutcomeNotice
          outcome={markdown.outcome}
          action={
            <Button size="small" onClick={() => openView('notebook')}>
              Open notebook
            </Button>
          }
        />
      )}
      <GuideStep n={1} title="Export your notes as Markdown">
        <p>
          OneNote needs an exporter for it, a small program that writes a folder for each notebook and
          section. Most other note programs can export Markdown by themselves.
        </p>
      </GuideStep>
      <GuideStep n={2} title="Choose the folder" last>
        <FolderField
          label="Folder with Markdown files"
          hint="Each file becomes a page of your notebook, in the order of the folders. Pages that are there already are skipped."
          actionLabel="Import pages"
          disabled={markdown.isRunning}
          onChoose={markdown.start}
        />
      </GuideStep>
      <Disclosure title="Only have a notebook’s ZIP from OneDrive?">
        <div className="flex flex-col gap-3">
          <p className="text-ink-soft text-sm">
            It can be kept here, with a list of its pages that can be searched. The text of the pages is in a
            format that only OneNote reads.
          </p>
          {notebooks && !notebooks.isRunning && <OutcomeNotice outcome={describeNotebooks(notebooks)} />}
          <DropZone
            label="Drop the ZIP here or click to browse"
            accept=".zip"
            isMultiple
            disabled={notebooks?.isRunning}
            onFiles={importNotebooks}
          />
          <ExporterProgram />
        </div>
      </Disclosure>
    </div>
  );
}
