/*
 * Draws the form fields for what the user says of documents. It keeps no state of its own: a field
 * shows its value from the facts and reports a change as an object with just that one property.
 * The nature is in plain sight, while the optional fields lie in a disclosure.
 */
import { Choice } from '#lib/ui/choice.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import { TagInput } from '#lib/ui/tag-input.js';
import { useProjects } from '../../projects/project-list.js';
import type { DocumentFacts } from './document-imports.js';

type DocumentFactsFieldsProps = {
  /**
   * An empty string means that nothing was said. The project works the same way: the option for
   * none has the value '', so no separate null is needed.
   */
  facts: DocumentFacts;
  /** The name of a single file. Several keep their names, which null stands for. */
  fileName: string | null;
  /**
   * Gets only what has changed, such as { documentType: 'Essay' }. The receiver must merge it into
   * the other facts, or they are lost.
   */
  onChange: (change: Partial<DocumentFacts>) => void;
};

/** Models and the library filter documents by these. */
const NATURES = [
  { value: 'reference', label: 'Reference' },
  { value: 'factual', label: 'Factual' },
  { value: 'professional', label: 'Professional' },
  { value: 'personal', label: 'Personal' },
  { value: 'fictional', label: 'Fictional' },
];

/**
 * With a file name of null the name field is left out. Otherwise that name is the placeholder, so
 * an empty field still shows what the document will be called.
 */
export function DocumentFactsFields({ facts, fileName, onChange }: DocumentFactsFieldsProps) {
  // Until the projects have arrived there is no list, and the select offers just the option for
  // none.
  const { data: projects } = useProjects();
  return (
    <>
      <Choice
        label="What it is"
        options={NATURES}
        value={facts.contentNature}
        onChange={(contentNature) => onChange({ contentNature })}
      />
      <Disclosure title="Say more" description="Optional: name, type, tags, date, project and summary">
        <div className="grid grid-cols-2 gap-4">
          {fileName !== null && (
            <TextField
              label="Name"
              placeholder={fileName}
              value={facts.sourceName}
              onChange={({ target }) => onChange({ sourceName: target.value })}
            />
          )}
          <TextField
            label="Type"
            placeholder="Essay, manual, notes…"
            value={facts.documentType}
            onChange={({ target }) => onChange({ documentType: target.value })}
          />
          <TextField
            label="Written on"
            type="date"
            value={facts.originalTimestamp}
            onChange={({ target }) => onChange({ originalTimestamp: target.value })}
          />
          <Select
            label="Project"
            value={facts.projectId}
            onChange={(projectId) => onChange({ projectId })}
            options={[
              { value: '', label: '— None —' },
              ...(projects ?? []).map(({ id, name }) => ({ value: id, label: name })),
            ]}
          />
          <div className="col-span-2">
            <TagInput label="Tags" tags={facts.tags} onChange={(tags) => onChange({ tags })} />
          </div>
          <TextArea
            label="Summary in your words"
            rows={3}
            className="col-span-2"
            value={facts.documentSummary}
            onChange={({ target }) => onChange({ documentSummary: target.value })}
          />
        </div>
      </Disclosure>
    </>
  );
}
