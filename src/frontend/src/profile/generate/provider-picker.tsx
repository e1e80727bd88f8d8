import { type CSSProperties, useId } from 'react';
import { Notice } from '#lib/ui/notice.js';
import { openView } from '#lib/window/navigation.js';
import { MAKERS, type ModelProvider } from '#shared/models/catalog.js';
import { anyOf } from '#shared/texts/any-of.js';
import {
  ANALYZE_PROVIDER_LABELS,
  ANALYZE_PROVIDERS,
  isAnalyzeProviderAvailable,
  type ProviderAvailability,
} from './analyze-providers.js';

type ProfileProviderPickerProps = {
  provider: ModelProvider;
  onChange: (provider: ModelProvider) => void;
  availability: ProviderAvailability;
};

export function ProfileProviderPicker({ provider, onChange, availability }: ProfileProviderPickerProps) {
  const name = useId();
  const offered = ANALYZE_PROVIDERS.filter(({ id }) => isAnalyzeProviderAvailable(id, availability));
  return (
    <fieldset>
      <legend className="mb-2 font-medium text-ink-soft text-sm">Analyze with:</legend>
      {availability.loaded && offered.length === 0 ? (
        <Notice tone="info">
          No providers available. Add at least one API key ({anyOf(Object.values(MAKERS))}) in{' '}
          <ScreenLink view="apiProviders">Settings → API Providers</ScreenLink>, or download a local model
          from <ScreenLink view="localModels">Tools → Local Models</ScreenLink> to use the auto-generate
          feature.
        </Notice>
      ) : (
        <>
          <div className="flex flex-wrap gap-2">
            {offered.map(({ id, label, color }) => (
              <label
                key={id}
                style={{ '--tint': color } as CSSProperties}
                className="cursor-pointer rounded-md border border-line-strong px-3 py-1 text-ink-soft hover:border-ink-faint has-checked:border-(--tint) has-checked:bg-(--tint)/15 has-checked:text-ink has-focus-visible:outline-2 has-focus-visible:outline-sun has-focus-visible:outline-offset-2"
              >
                <input
                  type="radio"
                  name={name}
                  checked={id === provider}
                  onChange={() => onChange(id)}
                  className="sr-only"
                />
                {label}
              </label>
            ))}
          </div>
          <p className="mt-2 text-ink-faint text-xs">
            {provider === 'local'
              ? 'Runs against your loaded local model — no API key needed.'
              : `Uses your selected ${ANALYZE_PROVIDER_LABELS[provider]} model from Settings.`}
          </p>
        </>
      )}
    </fieldset>
  );
}

function ScreenLink({ view, children }: { view: string; children: string }) {
  return (
    <button type="button" onClick={() => openView(view)} className="font-semibold hover:underline">
      {children}
    </button>
  );
}
