import { attempt } from '#lib/server/use-attempts.js';
import { Badge } from '#lib/ui/badge.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { StarButton } from '#lib/ui/star-button.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelsAnswer, ProvidersAnswer } from '#shared/models/provider-health.js';
import { nameLocalModelId } from '../local-models/local-model-facts.js';
import { changeModels } from './change-models.js';
import { CloudModelRow } from './cloud-model-row.js';
import { toggleModel } from './toggle-model.js';

const NOT_CHANGED = 'The models were not changed';

type ModelChoiceProps = {
  models: ModelsAnswer;
  providers: ProvidersAnswer['providers'];
};

/** Which models the pickers offer, and which one is preferred. */
export function ModelChoice({ models, providers }: ModelChoiceProps) {
  const { catalog, preferredModel } = models;
  const prefer = (modelId: string) =>
    attempt(NOT_CHANGED, () => changeModels('/api/health/preferred-model', { modelId }));

  return (
    <Disclosure title="Select Models" description="Choose which models appear in the Flows model selector">
      <p className="mb-5 max-w-4xl text-ink-faint text-sm">
        Toggle models on or off to control which options appear in the Flows view model dropdowns. Disabled
        models won't be selectable but can be re-enabled anytime. Click the star to set your preferred model —
        this determines which provider node is created with new projects, and it speaks as Lumora.
      </p>
      <div className="grid grid-cols-1 items-start @3xl:grid-cols-2 gap-x-10 gap-y-8">
        {CLOUD_PROVIDERS.map((provider) => (
          <section key={provider}>
            <h3 className="mb-2 font-medium text-ink-soft text-sm">
              {providers[provider]?.name ?? provider}
            </h3>
            <ul className="divide-y divide-line">
              {catalog[provider].map((model) => (
                <CloudModelRow
                  key={model.id}
                  model={model}
                  isPreferred={model.id === preferredModel}
                  onPrefer={() => prefer(model.id)}
                  onToggle={() => attempt(NOT_CHANGED, () => toggleModel(provider, model, models))}
                />
              ))}
            </ul>
          </section>
        ))}
        {catalog.local && (
          <section>
            <h3 className="font-medium text-ink-soft text-sm">Local Models</h3>
            <p className="mt-0.5 mb-2 text-ink-faint text-xs">
              Run on your GPU with no API key. Star one to make it your preferred (Lumora) model. Quality
              depends on the model and your hardware.
            </p>
            <ul className="divide-y divide-line">
              {catalog.local.map(({ id }) => (
                <li key={id} className="flex items-center gap-2 py-1.5 text-sm">
                  <StarButton
                    model={nameLocalModelId(id)}
                    isPreferred={id === preferredModel}
                    label={
                      id === preferredModel ? 'Preferred (Lumora) model' : 'Set as preferred (Lumora) model'
                    }
                    onClick={() => prefer(id)}
                  />
                  {nameLocalModelId(id)}
                  <Badge tone="local">local</Badge>
                </li>
              ))}
            </ul>
          </section>
        )}
      </div>
    </Disclosure>
  );
}
