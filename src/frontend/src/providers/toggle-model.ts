import { offerUndo } from '#lib/window/offer-undo.js';
import { nameModel } from '#lib/words/model-names.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { ListedModel, ModelsAnswer, ToggledModel } from '#shared/models/provider-health.js';
import { changeModels, changeProviderModels } from './change-models.js';

/** Where a model was in use that is switched off, another takes its place. That one may cost more. */
export async function toggleModel(
  provider: CloudProvider,
  { id: modelId, enabled }: ListedModel,
  { catalog }: ModelsAnswer,
): Promise<void> {
  const setEnabled = (enabled: boolean) =>
    changeModels<ToggledModel>('/api/health/models/toggle', { provider, modelId, enabled });
  const { newDefault, newPreferred } = await setEnabled(!enabled);
  const replacement = newDefault ?? newPreferred;
  if (!replacement) return;

  const defaultBefore = catalog[provider].find(({ active }) => active)?.id;
  async function takeBack(): Promise<void> {
    await setEnabled(true);
    // This makes it the provider's own choice, too.
    if (newPreferred) await changeModels('/api/health/preferred-model', { modelId });
    if (defaultBefore) await changeProviderModels({ [provider]: defaultBefore });
  }
  offerUndo(`${nameModel(replacement)} now answers in place of ${nameModel(modelId)}.`, takeBack, {
    label: 'Take back',
  });
}
