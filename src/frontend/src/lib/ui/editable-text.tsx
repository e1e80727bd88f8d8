import { classNames } from './class-names.js';
import { PassageField } from './passage-field.js';

type EditableTextProps = {
  /** Names the form, see `useForm`: what was written under a name is there again when the field opens. */
  name: string;
  label: string;
  text: string;
  className?: string;
  maxLength?: number;
  /** What `useEditor` gives for the same name. */
  editor: { isOpen: boolean; close: () => void };
  onEdit: () => void;
  /** Takes the text without the blanks around it. Where it rejects, the field stays open with the reason. */
  onSave: (text: string) => Promise<unknown>;
};

/** A text in a list that becomes a field where it stands, at a click on it. */
export function EditableText(props: EditableTextProps) {
  const { name, label, text, className, maxLength, editor, onEdit, onSave } = props;
  if (editor.isOpen) {
    return <PassageField {...{ name, label, maxLength, onSave }} start={text} onClose={editor.close} />;
  }
  return (
    <button
      type="button"
      title="Click to edit"
      onClick={onEdit}
      className={classNames('cursor-text whitespace-pre-wrap break-words text-start', className)}
    >
      {text}
    </button>
  );
}
