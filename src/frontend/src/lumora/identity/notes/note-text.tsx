/*
 * Gives a row the two parts it needs for a note: its text, which turns into an input field while
 * being corrected, and the buttons to correct or forget it.
 */
import { Pencil } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { IconButton } from '#lib/ui/button.js';
import { LongText } from '#lib/ui/long-text.js';
import { PassageField } from '#lib/ui/passage-field.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { correctNote } from './change-note.js';
import { ForgetButton } from './forget-button.js';

const SHOWN_LENGTH = 200;

/** What a model has noted, which the user can put right where it stands or have forgotten. */
export function useNoteText(item: IdentityItem): { text: ReactNode; actions: ReactNode } {
  const { content } = item;
  // Notes have no id, so genus, timestamp and the first 200 characters together name the form.
  const form = `lumora-note/${item.genus}/${item.timestamp}/${content.slice(0, SHOWN_LENGTH)}`;
  const [isEdited, setIsEdited] = useState(false);
  // The pencil only asks for the field; editor.isOpen decides whether it shows. The field starts
  // from the raw content, so Markdown hidden in the reading view is not lost on saving.
  const editor = useEditor({ name: form, isAsked: isEdited, onClose: () => setIsEdited(false) });
  return {
    text: editor.isOpen ? (
      <PassageField
        name={form}
        label="Note"
        start={content}
        onSave={(text) => correctNote(item, text)}
        onClose={editor.close}
      />
    ) : (
      <LongText text={toPlainText(content)} limit={SHOWN_LENGTH} />
    ),
    actions: (
      <>
        <IconButton label="Correct this" size="small" onClick={() => setIsEdited(true)}>
          <Pencil />
        </IconButton>
        <ForgetButton item={item} />
      </>
    ),
  };
}
