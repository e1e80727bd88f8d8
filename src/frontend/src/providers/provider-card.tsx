import { ArrowUpRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { CloudProvider } from '../../../shared/models/catalog.js';
import type {
  ConnectionTestAnswer,
  ListedModel,
  ProviderStatus,
} from '../../../shared/models/provider-health.js';
import { nameModel } from '../lib/model-names.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { ConnectionTest } from './connection-test.js';
import { KeyEditor } from './key-editor.js';
import { PROVIDER_KEY_PAGES } from './provider-key-pages.js';
import { StatusDot } from './status-dot.js';
import { useKey } from './use-key.js';

type ProviderCardProps = {
  id: CloudProvider;
  status: ProviderStatus;
  /** Those that the provider offers. */
  models: ListedModel[];
  /** The globally preferred model, which may be another provider's. */
  preferredModel: string | null;
  children?: ReactNode;
};

const DEFAULT_HINT =
  'Default model — used when this provider is invoked directly (e.g., from a dedicated provider node, or a chat route falling back to this provider). Distinct from the globally-Preferred model used by Lumora. Set in the model picker below.';
const PREFERRED_HINT =
  'This provider houses your globally-Preferred model — used by Lumora, by the auto-routing chat surfaces, and as the default for new projects.';

export function ProviderCard({ id, status, models, preferredModel, children }: ProviderCardProps) {
  const { name, hasKey, isKeyUnreadable, keyPreview, keyPrefix, model, description, enables } = status;
  const key = useKey(id);
  const [test, setTest] = useState<ConnectionTestAnswer | null>(null);

  const nameOf = (modelId: string) => models.find(({ id }) => id === modelId)?.displayName;
  const preferredName = preferredModel && nameOf(preferredModel);

  const saveKey = async (text: string) => {
    // What was found out about the old key says nothing about a new one.
    if (await key.save(text)) setTest(null);
  };

  return (
    <Card label={name} className="flex flex-col gap-3">
      <header>
        <div className="flex items-center gap-2.5">
          <StatusDot hasKey={hasKey} isKeyUnreadable={isKeyUnreadable} isTested={test?.ok === true} />
          <h2 className="font-semibold text-base">{name}</h2>
          <p className="min-w-0 truncate text-ink-faint text-sm">{description}</p>
        </div>
        <dl className="mt-1.5 flex flex-wrap gap-x-4 gap-y-0.5 pl-5 text-xs">
          {model && (
            <ModelFact label="Default model:" hint={DEFAULT_HINT} name={nameOf(model) ?? nameModel(model)} />
          )}
          {preferredName && (
            <ModelFact label="★ Preferred:" hint={PREFERRED_HINT} name={preferredName} isStarred />
          )}
        </dl>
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
              <Button size="small" look="danger" disabled={key.isSaving} onClick={() => saveKey('')}>
                Remove
              </Button>
              <ConnectionTest provider={id} result={test} onResult={setTest} />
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
      <p className="text-ink-soft text-sm">{enables}</p>
      <a
        href={PROVIDER_KEY_PAGES[id]}
        target="_blank"
        rel="noreferrer"
        className="inline-flex items-center gap-1 self-start text-info text-sm hover:underline"
      >
        Get your {name} API key <ArrowUpRight aria-hidden className="size-3.5" />
      </a>
      {children}
    </Card>
  );
}

function ModelFact({
  label,
  hint,
  name,
  isStarred,
}: {
  label: string;
  hint: string;
  name: string;
  isStarred?: boolean;
}) {
  return (
    <div title={hint} className="flex gap-1.5">
      <dt className={isStarred ? 'text-sun' : 'text-ink-faint'}>{label}</dt>
      <dd className="text-ink-soft">{name}</dd>
    </div>
  );
}
