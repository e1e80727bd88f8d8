import { type ReactNode, useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Select } from '#lib/ui/select.js';
import { WebLink } from '#lib/ui/web-link.js';
import { describeModelEnd, nameModel } from '#lib/words/model-names.js';
import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import type { ConnectionTestAnswer, ListedModel, ProviderStatus } from '#shared/models/provider-health.js';
import { changeProviderModels } from './change-models.js';
import { ConnectionTest } from './connection-test.js';
import { KeyEditor } from './key-editor.js';
import { StatusDot } from './status-dot.js';
import { useKey } from './use-key.js';

type ProviderCardProps = {
  id: CloudProvider;
  status: ProviderStatus;
  /** The models that the provider offers. */
  models: ListedModel[];
  /** The globally preferred model, which may be another provider's. */
  preferredModel: string | null;
  children?: ReactNode;
};

const DEFAULT_HINT =
  'Default model — used when this provider is invoked directly (e.g., from a dedicated provider node, or a chat route falling back to this provider). Distinct from the globally-Preferred model used by Lumora.';
const PREFERRED_HINT =
  'This provider has your preferred model: Lumora speaks with it, and new projects begin with this provider.';

/** One provider: its key, and which of its models answers. */
export function ProviderCard({ id, status, models, preferredModel, children }: ProviderCardProps) {
  const { name, hasKey, isKeyUnreadable, keyPreview, keyPrefix, model, description, enables } = status;
  const key = useKey(id, status);
  const [test, setTest] = useState<ConnectionTestAnswer | null>(null);
  const { attempt, isRunning } = useAttempts();

  const saveKey = async (text: string) => {
    // What was found out about the old key says nothing about a new one.
    if (await key.save(text)) setTest(null);
  };

  const offered = models.filter(({ enabled, id }) => enabled || id === model);
  const preferredName = models.find(({ id }) => id === preferredModel)?.displayName;
  return (
    <Card label={name} className="flex flex-col gap-3">
      <header>
        <div className="flex flex-wrap items-center gap-x-2.5">
          <StatusDot hasKey={hasKey} isKeyUnreadable={isKeyUnreadable} isTested={test?.ok === true} />
          <h2 className="font-semibold text-base">{name}</h2>
          <p className="text-ink-faint text-sm">{description}</p>
        </div>
        <p className="mt-1 text-ink-soft text-sm">{enables}</p>
      </header>
      {key.isEditing ? (
        <KeyEditor
          form={key.form}
          serviceName={name}
          keyPrefix={keyPrefix}
          isSaving={key.isSaving}
          error={key.error}
          onSave={saveKey}
          onCancel={key.stopEditing}
        />
      ) : (
        <div className="flex flex-wrap items-center gap-2">
          {hasKey ? (
            <>
              <code className="mr-1 font-mono text-ink-soft text-sm">{keyPreview}</code>
              <Button size="small" onClick={key.startEditing}>
                Change
              </Button>
              <Button size="small" look="quiet" disabled={key.isSaving} onClick={() => saveKey('')}>
                Remove
              </Button>
              <ConnectionTest provider={id} result={test} onResult={setTest} startsAtOnce={key.isJustSaved} />
            </>
          ) : (
            <Button onClick={key.startEditing}>Add API key</Button>
          )}
          {isKeyUnreadable && (
            <span className="text-sm text-sun">The stored key cannot be read at the moment.</span>
          )}
          {key.isJustSaved && <span className="text-good text-sm">Saved</span>}
          {key.error && (
            <span role="alert" className="text-bad text-sm">
              {key.error}
            </span>
          )}
        </div>
      )}
      <p className="text-sm">
        <WebLink address={PROVIDERS[id].keyPage}>Get your {name} API key</WebLink>
      </p>
      {hasKey && offered.length > 0 && (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 text-sm">
          <span title={DEFAULT_HINT} className="text-ink-soft">
            Default model:
          </span>
          <Select
            label={`Default model of ${name}`}
            isLabelHidden
            isSmall
            className="w-48"
            value={model}
            options={[
              ...offered.map(({ id, displayName }) => ({ value: id, label: displayName })),
              ...(offered.some(({ id }) => id === model) ? [] : [{ value: model, label: nameModel(model) }]),
            ].map((option) => ({ ...option, detail: describeModelEnd(option.value) }))}
            disabled={isRunning()}
            onChange={(chosen) =>
              attempt('The model was not changed', () => changeProviderModels({ [id]: chosen }))
            }
          />
          {preferredName && (
            <span title={PREFERRED_HINT} className="text-ink-soft">
              <span className="text-sun">★ Preferred:</span> {preferredName}
            </span>
          )}
        </div>
      )}
      {children}
    </Card>
  );
}
