/*
 * Lets the user edit the stored directive and save it by a button. The loaded answer and the
 * unsaved draft are kept apart: the field shows the draft where there is one and the answer
 * otherwise, and comparing the two decides whether there is anything to save. Saving sends the
 * whole text and puts the server's reply in place of the loaded answer under the same path.
 */
import { useEffect, useState } from 'react';
import type { NewsSettings } from '../../../../shared/news.js';
import { sendJson } from '../../lib/api.js';
import { nameFailure } from '../../lib/explain-failure.js';
import { Button } from '../../lib/ui/button.js';
import { TextArea } from '../../lib/ui/field.js';
import { setAnswer, useAnswer } from '../../lib/use-answer.js';

const PATH = '/api/news/directive';
const SAVED_SHOWN_MS = 2000;

/** What the user asks of the curator, in their own words. */
export function DirectiveSection() {
  const { data, error: loadError } = useAnswer<NewsSettings>(PATH);
  // Null means untouched, so the field follows the loaded text. An emptied field is '' instead,
  // which `??` lets through, so a directive can be cleared.
  const [draft, setDraft] = useState<string | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  const [isJustSaved, setIsJustSaved] = useState(false);
  const [saveError, setSaveError] = useState<string | null>(null);
  // Takes "Saved" off the button after two seconds. The cleanup stops the timer if the section
  // goes away sooner.
  useEffect(() => {
    if (!isJustSaved) return;
    const timer = setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isJustSaved]);

  const saved = data?.directive ?? '';
  const text = draft ?? saved;
  const isChanged = text !== saved;

  const save = async () => {
    setIsSaving(true);
    setSaveError(null);
    try {
      const settings = await sendJson<NewsSettings>('PUT', PATH, { directive: text });
      // The reply becomes the new `saved`, so a draft equal to it no longer counts as changed and
      // the button is disabled.
      setAnswer<NewsSettings>(PATH, () => settings);
      setIsJustSaved(true);
    } catch (error) {
      setSaveError(nameFailure(error, 'Save failed ({status})'));
    } finally {
      setIsSaving(false);
    }
  };

  return (
    <div className="flex flex-col gap-3">
      <TextArea
        label="Directive"
        hint="How you want Lumora to curate. Free-form — tone, depth, exclusions, focus."
        placeholder="e.g. Prefer long-form technical writing over breaking news. Skip celebrity, sports, and listicles. When AI safety stories surface, prioritize Anthropic + DeepMind research over commentary."
        rows={6}
        style={{ fontFamily: 'var(--font-mono)', fontSize: 'var(--text-sm)' }}
        // What is not known yet must not be saved over.
        disabled={!data}
        error={saveError ?? loadError}
        value={text}
        onChange={({ target }) => setDraft(target.value)}
      />
      <Button className="self-end" disabled={!data || !isChanged} isBusy={isSaving} onClick={save}>
        {isJustSaved ? 'Saved' : isChanged ? 'Save directive' : 'Directive saved'}
      </Button>
    </div>
  );
}
