/*
 * Edits the text of one draft in place. The form holds the changed text and useAttempts the state
 * of the request; the editor closes only after a save that succeeded, or when the user leaves.
 * Cancel and Escape take the same way out.
 */
import type { FormEvent } from 'react';
import { submitByKey } from '#lib/forms/submit-by-key.js';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { showToast } from '#lib/window/toast.js';
import type { TweetDraft } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';
import { CharCount } from './tweet-draft-card.js';

type DraftEditorProps = { name: string; draft: TweetDraft; onClose: () => void };

export function DraftEditor({ name, draft, onClose }: DraftEditorProps) {
  const form = useForm({ name, stored: { text: draft.text } });
  const { text } = form.values;
  const { attempt, isRunning } = useAttempts();
  // Sets the height of the field, with one spare row between the limits of 3 and 8: one line gives
  // 3 rows, five give 6, ten give 8.
  const lineCount = text.split('\n').length;

  const leave = () => form.leave(onClose);
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // Repeats what the Save button shows, because the form can also be submitted by key. Trimming
    // is for this check alone; the text is sent as typed.
    if (!text.trim() || isRunning()) return;
    const send = async () => {
      await sendJson('PATCH', `${TWEET_DRAFTS}/${encodeURIComponent(draft.id)}`, { text });
      // Reloaded before the editor closes, so that the card does not show the old text again.
      await reloadAnswers(TWEET_DRAFTS);
      showToast('Draft updated');
    };
    // After a failure the editor stays open with the text still in it.
    if (await attempt('Save failed', () => form.save(send))) onClose();
  };

  return (
    <form onSubmit={save} onKeyDown={submitByKey} className="flex flex-col gap-3">
      <TextArea
        autoFocus
        label="Text of the draft"
        isLabelHidden
        rows={Math.min(8, Math.max(3, lineCount + 1))}
        style={{ fontFamily: 'var(--font-mono)' }}
        value={text}
        onChange={({ target }) => form.change({ text: target.value })}
        onKeyDown={({ key }) => key === 'Escape' && leave()}
      />
      <div className="flex items-center justify-end gap-2 text-ink-faint text-xs">
        <span className="mr-auto">
          <CharCount count={text.length} />
        </span>
        <Button size="small" look="quiet" onClick={leave}>
          Cancel
        </Button>
        <Button
          type="submit"
          size="small"
          look="primary"
          title="Ctrl+Enter"
          isBusy={isRunning()}
          disabled={!text.trim()}
        >
          Save
        </Button>
      </div>
    </form>
  );
}
