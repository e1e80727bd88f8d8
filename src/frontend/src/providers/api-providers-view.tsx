import { useAnswer, useFirstLoad } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { ModelsAnswer, ProvidersAnswer } from '#shared/models/provider-health.js';
import { ModelChoice } from './model-choice.js';
import { OptionalServices } from './optional-services.js';
import { PreferredModel } from './preferred-model.js';
import { ProviderCard } from './provider-card.js';
import { QuickSetup } from './quick-setup.js';
import { ThinkingSwitch } from './thinking-switch.js';

export function ApiProvidersView() {
  const status = useAnswer<ProvidersAnswer>('/api/health/providers');
  const {
    data: models,
    error: modelsError,
    isLoading: areModelsLoading,
    reload: reloadModels,
  } = useAnswer<ModelsAnswer>('/api/health/models');
  const isFirstLoad = useFirstLoad(status.isLoading || areModelsLoading);
  const usageLink = (
    <Button
      title="See per-call usage and estimated cost across providers"
      onClick={() => openView('usageCost')}
    >
      Usage &amp; Cost →
    </Button>
  );

  // Both at once: what the models bring along stands above the providers.
  if (!status.data || isFirstLoad) {
    return (
      <Screen title="API Providers" actions={usageLink}>
        {status.isLoading || status.data ? (
          <LoadingState />
        ) : (
          <ErrorState
            title="Your providers could not be loaded"
            message={status.error ?? ''}
            onRetry={status.reload}
          />
        )}
      </Screen>
    );
  }

  const { providers, optional } = status.data;
  const configured = CLOUD_PROVIDERS.filter((id) => providers[id]?.hasKey).length;
  return (
    <Screen
      title="API Providers"
      answers={[status, { data: models, error: modelsError, reload: reloadModels }]}
      description={
        configured === 0
          ? 'Connect at least one provider to get started. Get a key from it, and paste it here.'
          : `${configured} of ${CLOUD_PROVIDERS.length} providers configured. Each provider adds new model options and capabilities.`
      }
      actions={usageLink}
    >
      {configured > 0 && models && (
        <QuickSetup presets={models.presets} activePreset={models.activePreset} providers={providers}>
          <PreferredModel models={models} providers={providers} />
        </QuickSetup>
      )}
      <div data-tutorial="api-providers-cards" className="grid grid-cols-1 gap-4 @3xl:grid-cols-2">
        {CLOUD_PROVIDERS.map((id) => {
          const status = providers[id];
          return (
            status && (
              <ProviderCard
                key={id}
                id={id}
                status={status}
                models={models?.catalog[id] ?? []}
                preferredModel={models?.preferredModel ?? null}
              >
                {id === 'anthropic' && <ThinkingSwitch />}
              </ProviderCard>
            )
          );
        })}
      </div>
      {!models && modelsError && (
        <ErrorState
          message={`The list of models could not be loaded. ${modelsError}`}
          onRetry={reloadModels}
        />
      )}
      {models && <ModelChoice models={models} providers={providers} />}
      {Object.keys(optional).length > 0 && <OptionalServices services={optional} />}
    </Screen>
  );
}
