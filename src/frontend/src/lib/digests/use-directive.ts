import { useState } from 'react';
import { useForm } from '../forms/use-form.js';
import { sendJson } from '../server/api.js';
import { setAnswer, useAnswer } from '../server/use-answer.js';
import { useAttempts } from '../server/use-attempts.js';

type StoredDirective = { directive: string };

export type Directive = ReturnType<typeof useDirective>;

/** What the user asks of the curator of a digest, while they write it. The route of this path keeps it as `directive`. */
export function useDirective(path: string) {
  const { data, error: loadError } = useAnswer<StoredDirective>(path);
  const form = useForm({ name: path, stored: { directive: data?.directive ?? '' } });
  const [saveError, setSaveError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setSaveError);
  return {
    form,
    isLoaded: data !== null,
    error: saveError ?? loadError,
    isSaving: isRunning(),
    /** Resolves to whether the directive is stored. */
    save: () =>
      attempt('Save failed ({status})', () =>
        form.save(async (changes) => {
          const settings = await sendJson<StoredDirective>('PUT', path, changes);
          setAnswer<StoredDirective>(path, () => settings);
        }),
      ),
  };
}
