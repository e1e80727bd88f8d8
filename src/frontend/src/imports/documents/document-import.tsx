/*
 * Lets the user gather files, describe them and send them off. The files lie in a shared store and
 * the facts in a form, while the sending belongs to the work list for documents, whose state
 * decides whether an outcome is shown and whether the button can be pressed. Adding empties the
 * choice at once; whether the facts are settled depends on the answer, which comes when the work
 * is over.
 */
import { FileText, X } from 'lucide-react';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { DropZone } from '#lib/ui/drop-zone.js';
import { Row } from '#lib/ui/list/row.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { openView } from '#lib/window/navigation.js';
import { formatBytes } from '#lib/words/format-bytes.js';
import { useProjects } from '../../projects/project-list.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { chooseDocuments, useChosenDocuments } from './chosen-documents.js';
import { DocumentFactsFields } from './document-facts-fields.js';
import { describeDocuments, documentImports, importDocuments, NO_FACTS } from './document-imports.js';

/** Adds files to the library: first they are chosen, then the user may say more about them. */
export function DocumentImport() {
  const work = documentImports.useWork();
  // New files are put behind those already here, so a second drop adds to the first and does not
  // replace it.
  const { files } = useChosenDocuments();
  const form = useForm({
    name: 'document-facts',
    stored: NO_FACTS,
    choices: { projectId: useProjects().data },
  });
  const { values: facts } = form;

  const add = async () => {
    // The store is emptied before the sending, so the list is free for other files meanwhile. The
    // constant below still holds the files of this render, so they are sent all the same.
    chooseDocuments([]);
    // A name typed while one file was chosen stays in the form when more are added, though its
    // field is then hidden. Without emptying it here, three files would all be sent under that one
    // name.
    const isDone = await importDocuments(files, files.length === 1 ? facts : { ...facts, sourceName: '' });
    // What was said of a document that failed is there for the next try, and for other documents meanwhile.
    if (isDone) form.settle();
  };

  // While an import runs, more files can be chosen and described; only the button has to wait. The
  // outcome of the last import is shown once nothing is running.
  return (
    <div className="flex flex-col gap-4 py-2">
      {work && !work.isRunning && (
        <OutcomeNotice
          outcome={describeDocuments(work)}
          action={
            <Button size="small" onClick={() => openView('documents')}>
              Show documents
            </Button>
          }
        />
      )}
      <DropZone
        label="Drop documents here or click to browse"
        hint="PDF, Word, RTF, Markdown, web pages and other texts, up to 100 MB each"
        isMultiple
        onFiles={(chosen) => chooseDocuments([...files, ...chosen])}
      />
      {files.length > 0 && (
        <>
          <RowList label="Chosen documents">
            {files.map((file, index) => (
              <Row
                // biome-ignore lint/suspicious/noArrayIndexKey: two files may have the same name
                key={index}
                lead={<FileText />}
                title={file.name}
                facts={formatBytes(file.size, 1, 'bytes')}
                actions={[
                  {
                    label: 'Remove',
                    name: `Remove ${file.name}`,
                    icon: <X />,
                    // Compares the File objects and not their names, so of two different files
                    // called notes.txt only the one in this row goes.
                    onSelect: () => chooseDocuments(files.filter((other) => other !== file)),
                  },
                ]}
              />
            ))}
          </RowList>
          <DocumentFactsFields
            facts={facts}
            fileName={files.length === 1 ? files[0]!.name : null}
            onChange={form.change}
          />
          {/* Below a long list nobody would look for it, and take the documents for added. */}
          <div className="stays-below flex items-center gap-3 bg-ground py-3">
            <Button look="primary" disabled={work?.isRunning} onClick={add}>
              {files.length === 1 ? 'Add document' : `Add ${files.length} documents`}
            </Button>
            {work?.isRunning && <span className="text-ink-faint text-sm">Others are still being read.</span>}
          </div>
        </>
      )}
      <p className="text-ink-faint text-sm">
        Documents are kept on this computer. With an OpenAI key, their beginning is sent to OpenAI for a
        summary and tags.
      </p>
    </div>
  );
}
