import { useEffect, useState } from 'react';
import { Button } from '../ui/button.js';
import { TextArea } from '../ui/field.js';
import { useStoredSettings } from '../use-stored-settings.js';

const SAVED_SHOWN_MS = 2000;

type DirectiveFieldProps = {
  /** Of the route that keeps it as `directive`. */
  path: string;
  placeholder: string;
};

/** What the user asks of the curator of a digest, in their own words. */
export function DirectiveField({ path, placeholder }: DirectiveFieldProps) {
  const { settings, error, isSaving, save } = useStoredSettings<{ directive: string }>(path);
  const [draft, setDraft] = useState<string | null>(null);
  const [isJustSaved, setIsJustSaved] = useState(false);
  useEffect(() => {
    if (!isJustSaved) return;
    const timer = setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isJustSaved]);

  const saved = settings?.directive ?? '';
  const directive = draft ?? saved;
  const isChanged = directive !== saved;

  return (
    <div className="flex flex-col gap-3">
      <TextArea
        label="Directive"
        hint="How you want Lumora to curate. Free-form — tone, depth, exclusions, focus."
        placeholder={placeholder}
        rows={6}
        style={{ fontFamily: 'var(--font-mono)', fontSize: 'var(--text-sm)' }}
        // A disabled one would not get the focus when its dialog opens.
        readOnly={!settings}
        error={error}
        value={directive}
        onChange={({ target }) => setDraft(target.value)}
      />
      <Button
        className="self-end"
        disabled={!settings || !isChanged}
        isBusy={isSaving}
        onClick={async () => setIsJustSaved(await save({ directive }))}
      >
        {isJustSaved && !isChanged ? 'Saved' : isChanged ? 'Save directive' : 'Directive saved'}
      </Button>
    </div>
  );
}
