/*
 * Edits the text of one keystone in a `PassageField`, sends it to the server and then has the list
 * reloaded.
 */
import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { PassageField } from '#lib/ui/passage-field.js';

type KeystoneEditorProps = {
  id: string;
  content: string;
  onSaved: () => Promise<void>;
  onClose: () => void;
};

/** Takes the place of a keystone's text. */
export function KeystoneEditor({ id, content, onSaved, onClose }: KeystoneEditorProps) {
  const save = async (text: string) => {
    await sendJson('POST', '/api/keystone2/edit', { id, content: text }).catch(
      failWith({ otherwise: 'The keystone was not saved' }),
    );
    // Awaited, so that saving counts as done only when the reload is. After a failed request this
    // is not reached.
    await onSaved();
  };
  return (
    <PassageField name={keystoneForm(id)} label="Keystone" start={content} onSave={save} onClose={onClose} />
  );
}

export function keystoneForm(id: string): string {
  return `keystone/${id}`;
}
