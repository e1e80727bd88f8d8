/*
 * Shows the directive for editing, with one button that saves it and whose label tells how the
 * text stands. The text, its changes and the saving belong to the `directive` passed in; only the
 * brief "Saved" is kept here, and a timer takes it back.
 */
import { useEffect, useState } from 'react';
import { Button } from '../ui/button.js';
import { TextArea } from '../ui/field.js';
import type { Directive } from './use-directive.js';

const SAVED_SHOWN_MS = 2000;

type DirectiveFieldProps = { directive: Directive; placeholder: string };

export function DirectiveField({ directive, placeholder }: DirectiveFieldProps) {
  const { form, isLoaded, error, isSaving, save } = directive;
  const { isChanged } = form;
  // Text of nothing but spaces counts as unwritten.
  const isWritten = form.values.directive.trim() !== '';
  const [isJustSaved, setIsJustSaved] = useState(false);
  useEffect(() => {
    if (!isJustSaved) return;
    const timer = setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
    // Stops the timer when the field goes away before the time is up.
    return () => clearTimeout(timer);
  }, [isJustSaved]);

  // An unchanged text reads "Saved" for 2 seconds after a save, then "Directive saved", or "Save
  // directive" if it is empty. Typing within those seconds brings "Save directive" back at once.
  return (
    <div className="flex flex-col gap-3">
      <TextArea
        label="Directive"
        hint="How you want Lumora to curate. Free-form — tone, depth, exclusions, focus."
        placeholder={placeholder}
        rows={6}
        style={{ fontFamily: 'var(--font-mono)', fontSize: 'var(--text-sm)' }}
        // Not `disabled`: such a field would not get the focus when its dialog opens.
        readOnly={!isLoaded}
        error={error}
        value={form.values.directive}
        onChange={({ target }) => form.change({ directive: target.value })}
      />
      <Button
        className="self-end"
        disabled={!isLoaded || !isChanged}
        isBusy={isSaving}
        onClick={async () => setIsJustSaved(await save())}
      >
        {isJustSaved && !isChanged ? 'Saved' : isChanged || !isWritten ? 'Save directive' : 'Directive saved'}
      </Button>
    </div>
  );
}
