import { useState } from 'react';
import type { JsonRecord } from '../../../../../../shared/unknown-values.js';
import { Button } from '../../../../lib/ui/button.js';
import { Dialog } from '../../../../lib/ui/dialog.js';
import { TextArea } from '../../../../lib/ui/field.js';
import { useAttempts } from '../../../../lib/use-attempts.js';
import { saveCanonicalProfile } from './canonical-profile.js';

type EditProfileDialogProps = { profile: JsonRecord; onClose: () => void; onSaved: () => void };

export function EditProfileDialog({ profile, onClose, onSaved }: EditProfileDialogProps) {
  const [text, setText] = useState(() => JSON.stringify({ kestrelbAY_profile: profile }, null, 2));
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);

  async function save(): Promise<void> {
    const work = () => saveCanonicalProfile(text).then(onSaved);
    if (await attempt('Save failed: {status}', work)) onClose();
  }

  return (
    <Dialog
      isOpen
      width="large"
      title="Edit Profile JSON"
      onClose={onClose}
      failure={problem}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" disabled={isRunning()} onClick={() => void save()}>
            {isRunning() ? 'Saving…' : 'Save'}
          </Button>
        </>
      }
    >
      <TextArea
        label="Profile"
        isLabelHidden
        rows={24}
        spellCheck={false}
        value={text}
        onChange={(event) => setText(event.target.value)}
        style={{ fontFamily: 'var(--font-mono)' }}
      />
    </Dialog>
  );
}
