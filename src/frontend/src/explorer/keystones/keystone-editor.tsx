import { useState } from 'react';
import { sendJson } from '../../lib/api.js';
import { Button } from '../../lib/ui/button.js';
import { TextArea } from '../../lib/ui/field.js';
import { useAttempts } from '../../lib/use-attempts.js';

type KeystoneEditorProps = {
  id: string;
  content: string;
  onSaved: () => Promise<void>;
  onClose: () => void;
};

/** Takes the place of a keystone's text. What could not be saved stays here, with the reason. */
export function KeystoneEditor({ id, content, onSaved, onClose }: KeystoneEditorProps) {
  const [draft, setDraft] = useState(content);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isBusy = isRunning();

  async function save(): Promise<void> {
    // A keystone cannot be without words, so the old ones stay.
    if (!draft.trim()) return onClose();
    const isSaved = await attempt({ otherwise: 'The keystone was not saved' }, async () => {
      await sendJson('POST', '/api/keystone2/edit', { id, content: draft });
      await onSaved();
    });
    if (isSaved) onClose();
  }

  return (
    <div className="flex flex-col gap-2">
      <TextArea
        label="Keystone"
        isLabelHidden
        autoFocus
        rows={3}
        value={draft}
        readOnly={isBusy}
        error={error}
        onChange={(event) => setDraft(event.target.value)}
        onKeyDown={(event) => {
          if (event.nativeEvent.isComposing) return;
          // As where a keystone is added.
          if (event.key === 'Enter' && !event.shiftKey) {
            event.preventDefault();
            void save();
          }
          if (event.key !== 'Escape') return;
          event.stopPropagation();
          onClose();
        }}
      />
      <div className="flex gap-2">
        <Button size="small" disabled={isBusy} onClick={save}>
          {isBusy ? 'Saving...' : 'Save'}
        </Button>
        <Button size="small" look="quiet" disabled={isBusy} onClick={onClose}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
