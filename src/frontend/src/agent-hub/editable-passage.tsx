/*
 * Shows a text as Markdown with a pencil beside it, and puts a `PassageField` in its place while
 * it is edited. The pencil only sets `isAsked`; what is rendered follows `editor.isOpen` from
 * `useEditor`, and closing the editor clears the request so that the pencil works again.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { IconButton } from '#lib/ui/button.js';
import { PassageField } from '#lib/ui/passage-field.js';

type EditablePassageProps = {
  /** Names the form, see `useForm`. */
  name: string;
  /**
   * Also goes into the name of the pencil in lower case: "Choice" gives "Edit the choice".
   */
  label: string;
  text: string;
  className?: string;
  onSave: (text: string) => Promise<unknown>;
};

/** A text as it is read, which is corrected where it stands. */
export function EditablePassage({ name, label, text, className, onSave }: EditablePassageProps) {
  const [isAsked, setIsAsked] = useState(false);
  // The same `name` goes to the field below. It has to differ between passages, which is why
  // decisions build it from page id and field.
  const editor = useEditor({ name, isAsked, onClose: () => setIsAsked(false) });
  if (editor.isOpen) {
    return <PassageField name={name} label={label} start={text} onSave={onSave} onClose={editor.close} />;
  }
  return (
    <div className="flex items-start gap-2">
      <div className={className}>
        <MarkdownLite text={text} />
      </div>
      <IconButton
        label={`Edit the ${label.toLowerCase()}`}
        size="small"
        className="-my-0.5 text-ink-faint"
        onClick={() => setIsAsked(true)}
      >
        <Pencil />
      </IconButton>
    </div>
  );
}
