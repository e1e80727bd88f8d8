/*
 * Joins two posted settings, the model for background work and the consent to use the cloud, into
 * one object for the interface. Every choice made through it ends in `settle`, which marks the
 * onboarding step as done only if the change was stored, but reloads both answers in either case,
 * since a new model can change whether consent is needed.
 */
import { reloadAnswers } from '#lib/server/use-answer.js';
import type { CloudConsent } from '#shared/jobs/nightly.js';
import type { PresetId } from '#shared/models/catalog.js';
import type { ProcessingModelAnswer } from '#shared/models/provider-health.js';
import { markOnboardingFlag, ONBOARDING_KEYS } from '../../home/onboarding/onboarding-flags.js';
import { post, usePostedSettings } from './use-posted-settings.js';

const MODEL_PATH = '/api/health/processing-model';
const CONSENT_PATH = '/api/settings/background-cloud-consent';

export type Processing = ReturnType<typeof useProcessing>;

/** Which model works in the background, and whether it may cost money. */
export function useProcessing() {
  const model = usePostedSettings<ProcessingModelAnswer>(MODEL_PATH);
  const consent = usePostedSettings<CloudConsent>(CONSENT_PATH);

  /** Whether consent is needed depends on the model. */
  const settle = async (isStored: boolean) => {
    if (isStored) markOnboardingFlag(ONBOARDING_KEYS.BACKGROUND_PROCESSING_CHOSEN);
    await reloadAnswers(CONSENT_PATH, MODEL_PATH);
  };

  return {
    model: model.settings,
    error: model.error ?? consent.error,
    consent: consent.settings,
    isLoading: !(model.settings && consent.settings) && !(model.error ?? consent.error),
    choosePreset: async (preset: PresetId) => settle(await post('/api/health/processing-preset', { preset })),
    // The route answers with `current` but expects `modelId`: the first object is what is shown at
    // once, the second is what is sent.
    chooseModel: async (modelId: string) => settle(await model.change({ current: modelId }, { modelId })),
    // Without a filename the model file chosen before is kept, or null is sent if there was none.
    chooseLocal: async (useLocalProcessing: boolean, filename?: string) =>
      settle(
        await model.change({
          useLocalProcessing,
          localProcessingModel: filename ?? model.settings?.localProcessingModel ?? null,
        }),
      ),
    // Does nothing until the consent has been read, as there is no value to reverse.
    toggleConsent: async () => {
      if (consent.settings) await settle(await consent.change({ enabled: !consent.settings.enabled }));
    },
  };
}
