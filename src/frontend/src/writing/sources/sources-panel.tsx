/*
 * Lists the sources of the open piece and offers the ways to add one. The menu either clicks the
 * hidden file input or sets `adding`, and as that is a single value, asking for one form or picker
 * drops the request for another. Forms and pickers hand what was chosen to the actions of
 * `useSources`, while the list itself is read from the open piece, so a row appears or goes when
 * the piece changes.
 */
import { FileText, Globe, Library, Newspaper, Plus, TextQuote, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { Menu } from '#lib/ui/menu.js';
import { TopicSeedPicker } from '../../topics/topic-seed-picker.js';
import { usePiece } from '../state/use-writing.js';
import { AddPageForm } from './add-page-form.js';
import { AddTextForm } from './add-text-form.js';
import { IngestedDocumentPicker } from './ingested-document-picker.js';
import { SourceRow } from './source-row.js';
import { useSources } from './use-sources.js';

/**
 * Narrows what the file dialog offers. Browsers let people choose other files all the same, so
 * `addFile` may get one of another type.
 */
const FILE_TYPES = '.txt,.md,.markdown,.docx,.pdf';

/** What the models may take as facts. */
export function SourcesPanel() {
  const { id, sources } = usePiece();
  const actions = useSources();
  // The input is hidden, so the menu entry opens the file dialog by clicking it through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const [adding, setAdding] = useState<'page' | 'text' | 'document' | 'topic' | null>(null);
  const close = () => setAdding(null);
  // Carries the id of the piece, so that text begun for one piece has another name than text begun
  // for the next.
  const textForm = `source/${id}`;
  // The text form is shown by `text.isOpen`, not by `adding` directly. That is why the hint for an
  // empty list checks both: either can mean that something is being added.
  const text = useEditor({ name: textForm, isAsked: adding === 'text', onClose: close });

  return (
    <Captioned
      title="Sources"
      actions={
        <Menu
          align="end"
          trigger={
            <Button size="small" isBusy={actions.isUploading || actions.isAdding}>
              {!actions.isUploading && !actions.isAdding && <Plus />} Add source
            </Button>
          }
          entries={[
            { label: 'Upload a file…', icon: <Upload />, onSelect: () => chooser.current?.click() },
            { label: 'From your documents…', icon: <Library />, onSelect: () => setAdding('document') },
            { label: 'Web page…', icon: <Globe />, onSelect: () => setAdding('page') },
            { label: 'A topic from your feeds…', icon: <Newspaper />, onSelect: () => setAdding('topic') },
            { label: 'Paste text…', icon: <TextQuote />, onSelect: () => setAdding('text') },
          ]}
        />
      }
    >
      <div className="flex flex-col gap-3">
        <input
          ref={chooser}
          hidden
          type="file"
          accept={FILE_TYPES}
          onChange={({ target }) => {
            // `files` can be null, and the list can be empty; in both cases `file` is undefined
            // and nothing is uploaded.
            const [file] = target.files ?? [];
            // Not awaited, so the input is reset while the upload still runs. The `File` object
            // stays readable after that.
            if (file) void actions.addFile(file);
            // The same file can then be chosen again.
            target.value = '';
          }}
        />
        {adding === 'page' && (
          <AddPageForm isBusy={actions.isAdding} onAdd={actions.addPage} onClose={close} />
        )}
        {text.isOpen && <AddTextForm name={textForm} onAdd={actions.addText} onClose={text.close} />}
        {sources.length === 0 && !adding && !text.isOpen && (
          <p className="flex items-start gap-2.5 rounded-md border border-line border-dashed p-3 text-ink-faint text-sm">
            <FileText aria-hidden className="mt-0.5 size-4 shrink-0" />
            Add documents and pages with the facts. Drafts are written from them, and checked against them.
          </p>
        )}
        <ul className="flex flex-col">
          {sources.map((source) => (
            <SourceRow key={source.id} source={source} onRemove={() => void actions.remove(source)} />
          ))}
        </ul>
        <IngestedDocumentPicker
          open={adding === 'document'}
          isBusy={actions.isAdding}
          title="Pick an ingested document to add as a source"
          onClose={close}
          onPick={async (document) => {
            // Closes only on success. After a failure the picker stays open, and another document
            // can be picked.
            if (await actions.addDocument(document)) close();
          }}
        />
        <TopicSeedPicker
          open={adding === 'topic'}
          title="Pick a topic to seed your piece"
          onClose={close}
          onPick={(topic) => {
            // Unlike the document picker, this one closes at once, without waiting for the source
            // to be added.
            void actions.addText(topic.composedLabel, topic.composedContent);
            close();
          }}
        />
      </div>
    </Captioned>
  );
}
