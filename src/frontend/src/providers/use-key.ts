import { useEffect, useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { useForm } from '#lib/forms/use-form.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { tellDeleted } from '#lib/window/offer-undo.js';
import type { ServiceStatus } from '#shared/models/provider-health.js';
import { restoreKey, saveKey } from './save-key.js';

const SAVED_SHOWN_MS = 2000;

/** Saves and removes the key of one provider or service. Providers show a key once, so a typed one stays while the window does. */
export function useKey(provider: string, { name: owner, hasKey }: Pick<ServiceStatus, 'name' | 'hasKey'>) {
  const name = `key/${provider}`;
  const form = useForm({ name, stored: { key: '' }, secrets: ['key'] });
  const [isAsked, setIsAsked] = useState(false);
  const editor = useEditor({ name, isAsked, onClose: () => setIsAsked(false) });
  const [isJustSaved, setIsJustSaved] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  useEffect(() => {
    if (!isJustSaved) return;
    const timer = setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isJustSaved]);

  const startEditing = () => setIsAsked(true);
  const stopEditing = () => {
    form.forget();
    editor.close();
    setError(null);
  };

  /** An empty key removes the stored one. */
  async function save(key: string): Promise<boolean> {
    const isSaved = await attempt({ otherwise: 'The key was not saved' }, () => saveKey(provider, key));
    if (isSaved) stopEditing();
    if (isSaved && hasKey && key === '') tellDeleted(`${owner} API key`, () => restoreKey(provider));
    setIsJustSaved(isSaved && key !== '');
    return isSaved;
  }

  return {
    form,
    isEditing: editor.isOpen,
    isSaving: isRunning(),
    isJustSaved,
    error,
    startEditing,
    stopEditing,
    save,
  };
}
