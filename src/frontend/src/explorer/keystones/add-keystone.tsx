/*
 * Sends what the user typed to the server as a proposal and, unless something speaks against it,
 * approves it right after. `add` guards the form and runs `propose` as one attempt, whose failure
 * ends up in `error` beside the text field. Category and checkbox keep their values for the next
 * fact, and only the draft is emptied.
 */
import { type FormEvent, useState } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import { showToast } from '#lib/window/toast.js';
import { KEYSTONE_CATEGORIES, type ProposedKeystone } from '#shared/memory/keystones.js';
import { reloadKeystones } from './use-keystone-actions.js';

/**
 * Only the label is capitalised, as in "identity" and "Identity"; the value goes to the server as
 * it is. An empty category would throw here.
 */
const CATEGORIES = KEYSTONE_CATEGORIES.map((value) => ({
  value,
  label: value[0]!.toUpperCase() + value.slice(1),
}));

/** A keystone in the user's own words. */
export function AddKeystone() {
  const [draft, setDraft] = useKeptText('new-keystone');
  const [category, setCategory] = useState<string>('identity');
  // Counts only for a proposal that is new and contradicts nothing.
  const [isApprovedAtOnce, setIsApprovedAtOnce] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  async function add(event: FormEvent): Promise<void> {
    event.preventDefault();
    // A blank draft sends nothing. The trimmed text serves for this test only: the draft is sent
    // with its outer blanks.
    if (!draft.trim()) return;
    // The list is reloaded after a failure too, since the proposal may have been stored before its
    // approval failed.
    await attempt({ otherwise: 'Failed to add keystone' }, () =>
      propose().finally(() => void reloadKeystones()),
    );
  }

  async function propose(): Promise<void> {
    const proposal = { content: draft, category };
    const { added } = await sendJson<ProposedKeystone>('POST', '/api/keystone2/propose', proposal).catch(
      failWith('Propose failed'),
    );
    // No `added` means that the fact is known. That is no failure, so the draft is emptied here as
    // well.
    if (!added) showToast('You already have this', 4000);
    else if (added.mayReplace)
      showToast('It waits for an answer: does what you said before still hold?', 6000);
    else if (isApprovedAtOnce) {
      const { id, hash } = added;
      // If this fails, the line that empties the draft is not reached, and the text stays in the
      // field while the proposal waits unapproved.
      await sendJson('POST', '/api/keystone2/approve', { id, hash }).catch(failWith('Approve failed'));
    }
    // The next one may have been begun meanwhile.
    setDraft((text) => (text === draft ? '' : text));
  }

  return (
    <form onSubmit={add} className="flex flex-col gap-2">
      <div className="flex items-start gap-2">
        <TextField
          label="A fact about you that will stay true"
          isLabelHidden
          autoFocus
          placeholder="A fact about you that will stay true, as in “I am allergic to nuts”"
          value={draft}
          error={error}
          onChange={(event) => setDraft(event.target.value)}
          className="flex-1"
        />
        <Button type="submit" look="primary" className="h-9!" disabled={!draft.trim()} isBusy={isRunning()}>
          Add
        </Button>
      </div>
      {draft.trim() && (
        <div className="flex items-center gap-4">
          <Select
            label="Category"
            isLabelHidden
            value={category}
            options={CATEGORIES}
            onChange={setCategory}
            className="w-32"
          />
          <Checkbox label="Approve it at once" isChecked={isApprovedAtOnce} onChange={setIsApprovedAtOnce} />
        </div>
      )}
    </form>
  );
}
