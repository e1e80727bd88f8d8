import { useEffect, useRef } from 'react';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { raise } from '#lib/window/window-events.js';
import { nameModel } from '#lib/words/model-names.js';
import { MAKERS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { anyOf } from '#shared/texts/any-of.js';
import { saveModelChoice } from '../../../canvas/chrome/model-bar/save-model-choice.js';
import { focusMessageField } from '../conversation/draft.js';

export function NoKeyBanner() {
  const [localFile] = useLocalModelFiles() ?? [];
  return (
    <div className="p-2 pb-0">
      <Notice tone="warning">
        {localFile ? <LocalModelOffer selectedModel={`local:${localFile}`} /> : <KeyRequest />}
      </Notice>
    </div>
  );
}

/** Who has a model on this computer needs no key. */
function LocalModelOffer({ selectedModel }: { selectedModel: string }) {
  const isTaken = useRef(false);
  // Once Lumora is awake, the button is gone and the field can be written in.
  useEffect(
    () => () => {
      if (isTaken.current && document.activeElement === document.body) focusMessageField();
    },
    [],
  );
  const take = () => {
    isTaken.current = true;
    void saveModelChoice({ selectedModel });
  };
  return (
    <div className="flex flex-col items-start gap-2">
      <p>
        <strong className="text-ink">Lumora is asleep.</strong> You have {nameModel(selectedModel)} on this
        computer: Lumora can answer with it, without a key. Or add a key under <ApiProvidersLink />.
      </p>
      <Button size="small" onClick={take}>
        Answer with it
      </Button>
    </div>
  );
}

function KeyRequest() {
  return (
    <>
      <strong className="text-ink">Lumora is asleep until you add an API key.</strong> This chat works with
      any one provider — {anyOf(NAMED_PROVIDERS.map((id) => MAKERS[id]))}. Add a key under{' '}
      <ApiProvidersLink />, then come back and say hello. (You can reopen this chat anytime with the Lumora
      button in the top bar or Ctrl+H.)
    </>
  );
}

function ApiProvidersLink() {
  return (
    <button
      type="button"
      className="font-bold text-ink underline decoration-line-strong underline-offset-4 hover:decoration-ink"
      onClick={() => raise('kestrelbay:open-api-providers')}
    >
      Settings → API Providers
    </button>
  );
}
