import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { nameModel } from '#lib/words/model-names.js';
import type { Processing } from './use-processing.js';

/** While work that would cost money waits for the user's word. What they start by hand never does. */
export function ConsentNotice({ processing }: { processing: Processing }) {
  const { consent, model, toggleConsent } = processing;
  // Without a key nothing could be spent; the card of the model leads to one.
  if (!consent?.required || !model?.models.length) return null;
  return (
    <Notice
      tone="warning"
      action={
        <Button size="small" onClick={toggleConsent}>
          Allow cloud processing
        </Button>
      }
    >
      <strong className="block font-medium text-ink">Background processing is waiting on you</strong>
      It would use {nameModel(consent.processingModel)}, a paid cloud model, with your own API key. Until you
      allow it or choose a free local model below, your memories are not summed up at night or when Kestrelbay
      opens. What you start or switch on yourself, and the summaries of long conversations, use a model all
      the same.
    </Notice>
  );
}
