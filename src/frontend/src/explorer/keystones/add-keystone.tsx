import { type FormEvent, useState } from 'react';
import { KEYSTONE_CATEGORIES, type ProposedKeystone } from '../../../../shared/keystones.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { sendJson } from '../../lib/api.js';
import { nameFailure } from '../../lib/explain-failure.js';
import { showToast } from '../../lib/toast.js';
import { Button } from '../../lib/ui/button.js';
import { Checkbox } from '../../lib/ui/checkbox.js';
import { TextField } from '../../lib/ui/field.js';
import { Select } from '../../lib/ui/select.js';
import { reloadKeystones } from './use-keystone-actions.js';

const CATEGORIES = KEYSTONE_CATEGORIES.map((value) => ({
  value,
  label: value[0]!.toUpperCase() + value.slice(1),
}));

/** A keystone in the user's own words. */
export function AddKeystone() {
  const [draft, setDraft] = useState('');
  const [category, setCategory] = useState<string>('identity');
  const [isApprovedAtOnce, setIsApprovedAtOnce] = useState(true);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function add(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!draft.trim() || isBusy) return;
    setIsBusy(true);
    setError(null);
    try {
      const { added } = await post<ProposedKeystone>(
        '/api/keystone2/propose',
        { content: draft, category },
        'Propose failed',
      );
      if (!added) showToast('This keystone is there already', 4000);
      else if (isApprovedAtOnce) {
        await post('/api/keystone2/approve', { id: added.id, hash: added.hash }, 'Approve failed');
      }
      // The next one may have been begun meanwhile.
      setDraft((text) => (text === draft ? '' : text));
    } catch (failure) {
      setError(errorMessage(failure) || 'Failed to add keystone');
    }
    await reloadKeystones();
    setIsBusy(false);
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
        <Select
          label="Category"
          isLabelHidden
          value={category}
          options={CATEGORIES}
          onChange={setCategory}
          className="w-32"
        />
        <Button type="submit" look="primary" className="h-9!" disabled={!draft.trim()} isBusy={isBusy}>
          Add keystone
        </Button>
      </div>
      <Checkbox label="Approve it at once" isChecked={isApprovedAtOnce} onChange={setIsApprovedAtOnce} />
    </form>
  );
}

async function post<T>(path: string, body: object, refusal: string): Promise<T> {
  return sendJson<T>('POST', path, body).catch((error) => {
    throw new Error(nameFailure(error, refusal), { cause: error });
  });
}
