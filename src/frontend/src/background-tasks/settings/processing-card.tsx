/*
 * Lets the user choose which model does the work: one on this computer, a cloud model, or a preset
 * that picks one. It keeps no state of its own; what it shows and what it changes both go through
 * the processing object it is given. The local choice comes first, and while it is on the cloud
 * list is disabled. The consent for paid work in the background is a separate switch, which can be
 * used only once the consent has been read.
 */
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import { Select } from '#lib/ui/select.js';
import { LoadingState } from '#lib/ui/states.js';
import { Switch } from '#lib/ui/switch.js';
import { openView } from '#lib/window/navigation.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { describeModelEnd } from '#lib/words/model-names.js';
import type { PresetId } from '#shared/models/catalog.js';
import type { Processing } from './use-processing.js';

/**
 * Only the id is handed to choosePreset; which model it stands for is not settled here. The label
 * and title are just what the buttons show.
 */
const PRESETS: { id: PresetId; label: string; title: string }[] = [
  { id: 'budget', label: 'Budget', title: 'The cheapest model of your providers' },
  { id: 'balanced', label: 'Balanced', title: 'Better summaries at moderate cost' },
  { id: 'quality', label: 'Quality', title: 'The best model of your providers, at the highest cost' },
];

/**
 * Tells three states apart: no model answer yet, with either an error or a loading state; an
 * answer without cloud models, which leads to adding a key; and an answer with some, which shows
 * the list and the presets. The local choice and the consent switch appear in both of the latter,
 * since neither depends on the cloud list.
 */
export function ProcessingCard({ processing }: { processing: Processing }) {
  const { model, consent, error } = processing;
  return (
    <Card title="Who does it" description="The model that sums up and scores your memories.">
      {!model &&
        (error ? <Notice tone="bad">The model could not be read. {error}</Notice> : <LoadingState />)}
      {model && (
        <div className="flex flex-col gap-5">
          <LocalChoice processing={processing} />
          {model.models.length === 0 ? (
            <div className="flex items-center justify-between gap-4 text-ink-faint text-sm">
              Cloud models need an API key.
              <Button size="small" onClick={() => openView('apiProviders')}>
                Add a key
              </Button>
            </div>
          ) : (
            <div className="flex flex-col gap-2">
              <Select
                label="Cloud model"
                value={model.current}
                options={model.models.map(({ id, displayName, provider }) => ({
                  value: id,
                  label: displayName,
                  detail: joinFacts(provider, describeModelEnd(id)),
                }))}
                hint={model.models.find(({ id }) => id === model.current)?.note}
                disabled={model.useLocalProcessing}
                onChange={processing.chooseModel}
              />
              <div className="flex flex-wrap items-center gap-1.5 text-ink-faint text-xs">
                Choose for me:
                {PRESETS.map(({ id, label, title }) => (
                  <Button key={id} size="small" title={title} onClick={() => processing.choosePreset(id)}>
                    {label}
                  </Button>
                ))}
              </div>
            </div>
          )}
          <Switch
            label="Allow cloud processing in the background"
            hint="Jobs that nobody watches may then use your API key and cost money: typically pennies per run, and more with a large model or archive."
            isOn={consent?.enabled ?? false}
            disabled={!consent}
            onChange={processing.toggleConsent}
          />
        </div>
      )}
    </Card>
  );
}

/**
 * Offers the switch for local processing and, once it is on, the list of local models. Both report
 * through chooseLocal, which takes whether local work is on and which file to use, so each call
 * passes the two together.
 */
function LocalChoice({ processing: { model, chooseLocal } }: { processing: Processing }) {
  const { localModels = [], useLocalProcessing = false, localProcessingModel = null } = model ?? {};
  // The hint to get a model appears only when there is none and the switch is off. If local
  // processing is on but the models are gone, the switch must still be shown, or the user could
  // not turn it off here.
  if (localModels.length === 0 && !useLocalProcessing) {
    return (
      <div className="flex items-center justify-between gap-4 text-ink-faint text-sm">
        A model on this computer costs nothing and keeps everything here.
        <Button size="small" onClick={() => openView('localModels')}>
          Get one
        </Button>
      </div>
    );
  }
  // Stands in when no local model was ever chosen: with a list of A and B, switching on passes A.
  // An earlier choice of B takes precedence over it. With an empty list it is undefined.
  const first = localModels[0]?.filename;
  return (
    <div className="flex flex-col gap-3">
      <Switch
        label="Use a model on this computer"
        hint="Free, and nothing leaves this computer."
        isOn={useLocalProcessing}
        onChange={(isOn) => chooseLocal(isOn, localProcessingModel ?? first)}
      />
      {useLocalProcessing && localModels.length > 0 && (
        <Select
          label="Local model"
          value={localProcessingModel ?? ''}
          placeholder="Whichever is loaded"
          options={localModels.map(({ filename, name, isLoaded }) => ({
            value: filename,
            label: name,
            detail: isLoaded ? 'loaded' : undefined,
          }))}
          onChange={(filename) => chooseLocal(true, filename)}
        />
      )}
    </div>
  );
}
