/*
 * Gathers the sources of an interview from pasted text, web pages and files, and lists them for
 * removal. All three ways end in `addSource`. Pages and files need the server, so they run inside
 * `attemptSource`, and `isAddingSource` locks the buttons meanwhile; pasted text is added at once.
 * The buttons that offer the three ways are hidden as long as a form is open.
 */
import { FileText, Globe, Upload, X } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import type { SourceItem } from '#shared/writing/writing.js';
import type { FileSource } from '#shared/writing/writing-sources.js';
import { ChooseFilesButton } from '../sources/choose-files-button.js';
import { createReadSource, createTextSource, readPageSource } from '../sources/new-source.js';
import { forEachFile, uploadFile } from '../sources/upload-file.js';
import { PageForm, TextForm } from './source-forms.js';
import type { Interview } from './use-interview.js';

/** In characters: less is no fact to ask about. */
const SHORTEST_FILE = 20;

/** Belongs to that of the interview. */
const TEXT_FORM = 'interview/text';

/** The facts behind the questions. */
export function InterviewSources({ interview }: { interview: Interview }) {
  const { sources, change, addSource, attemptSource, isAddingSource } = interview;
  // Holds which form was asked for, with null for none. For the page form this alone decides
  // whether it shows.
  const [form, setForm] = useState<'text' | 'url' | null>(null);
  const closeForm = () => setForm(null);
  // For the text form, `form` is merely the request: `text.isOpen` decides whether it shows. The
  // row of buttons therefore checks both, or it could stand beside an open text form. The name is
  // the same one that `TextForm` keeps its values under, and the two must stay equal.
  const text = useEditor({ name: TEXT_FORM, isAsked: form === 'text', onClose: closeForm });

  const addPage = async (address: string, label: string) => {
    const work = async () => addSource(await readPageSource(address, label, { label: address }));
    // The form closes after a success only. After a failure it stays mounted with the address and
    // label as typed, ready for another try.
    if (await attemptSource('Fetch failed', work)) closeForm();
  };
  // Handles one file of those chosen; `forEachFile` calls it for them. A failure is thrown rather
  // than shown here, since the whole run takes place inside `attemptSource`.
  const addFile = async (file: File) => {
    const failure = `Upload failed for ${file.name}`;
    const answer = await uploadFile<FileSource>('/api/content/sources/from-file', file, failure);
    // Missing text is refused like short text: 19 characters are too few, 20 are enough. The
    // message names the file, as several can be chosen at once.
    if (!answer.content || answer.content.length < SHORTEST_FILE) {
      throw new Error(`${file.name}: too little text extracted to be useful as a source`);
    }
    // The label comes after the spread, so it wins over one in the answer. An empty title gives
    // way to the file's name.
    addSource(createReadSource({ ...answer, label: answer.title || file.name }));
  };

  return (
    <Captioned
      title="Sources (factual context for the questions)"
      actions={<span className="text-ink-faint text-xs">{sources.length} attached</span>}
    >
      <div className="flex flex-col gap-3">
        {sources.length > 0 && (
          <ul className="flex flex-col">
            {sources.map((source) => (
              <SourceLine
                key={source.id}
                source={source}
                disabled={isAddingSource}
                onRemove={() => change({ sources: sources.filter(({ id }) => id !== source.id) })}
              />
            ))}
          </ul>
        )}
        {form === null && !text.isOpen && (
          <div className="flex flex-wrap gap-2">
            <Button size="small" disabled={isAddingSource} onClick={() => setForm('text')}>
              <FileText /> Add Text
            </Button>
            <Button size="small" disabled={isAddingSource} onClick={() => setForm('url')}>
              <Globe /> Add URL
            </Button>
            <ChooseFilesButton
              accept=".txt,.md,.markdown,.docx,.pdf"
              isMultiple
              isBusy={isAddingSource}
              onFiles={(files) => void attemptSource('Upload failed', () => forEachFile(files, addFile))}
            >
              {!isAddingSource && <Upload />} Upload File
            </ChooseFilesButton>
          </div>
        )}
        {text.isOpen && (
          <TextForm
            name={TEXT_FORM}
            onAdd={(label, pasted) => addSource(createTextSource(label || 'Pasted text', pasted))}
            onClose={text.close}
          />
        )}
        {form === 'url' && (
          <PageForm isBusy={isAddingSource} onAdd={(...page) => void addPage(...page)} onClose={closeForm} />
        )}
        <p className="text-ink-faint text-xs">
          Sources ground the questions in real facts (product specs, company info, prior coverage). They also
          transfer to the new piece's sources list. Optional but strongly recommended — without them the LLM
          has to guess at what the announcement is about.
        </p>
      </div>
    </Captioned>
  );
}

/**
 * The badge's word for each type of source, looked up by `source.type`.
 */
const TYPE_LABELS = { url: 'URL', tweet_url: 'TWEET', text: 'TEXT' };

/**
 * `disabled` is set while a source is being added. `onRemove` replaces the interview's list with
 * one that lacks this source's id, worked out from the list on screen.
 */
type SourceLineProps = { source: SourceItem; disabled: boolean; onRemove: () => void };

function SourceLine({ source, disabled, onRemove }: SourceLineProps) {
  // Used both for the visible line and for the remove button's accessible name, so a source
  // without a label still reads 'Remove Untitled'.
  const label = source.label || 'Untitled';
  return (
    <li className="flex items-center gap-3 border-line border-b py-2 text-sm last:border-b-0">
      <Badge>{TYPE_LABELS[source.type]}</Badge>
      <span className="min-w-0 flex-1">
        <span className="block truncate">{label}</span>
        {source.sourceUrl && (
          <span className="block truncate text-ink-faint text-xs">{source.sourceUrl}</span>
        )}
      </span>
      <IconButton
        label={`Remove ${label}`}
        title="Remove"
        size="small"
        disabled={disabled}
        onClick={onRemove}
      >
        <X />
      </IconButton>
    </li>
  );
}
