import type { SettingsValues } from '../../../settings/settings-values.js';
import { localModelFilename } from '../model-id/model-id.js';
import { findDownloadedModel } from './find-downloaded-model.js';
import type { LocalInference } from './local-inference-types.js';

/** Loads the user's local model ahead of the first question. A failure costs nothing but that head start. */
export async function loadStartupModel(
  localInference: Pick<LocalInference, 'listModels' | 'loadModel'>,
  settings: Partial<SettingsValues>,
): Promise<void> {
  const target =
    localModelFilename(settings.preferredModel) ||
    settings.localProcessingModel ||
    settings.lumoraLocalBaseModel;
  if (!target) return;
  const model = findDownloadedModel(await localInference.listModels(), target);
  if (model) await localInference.loadModel(model.filename);
}
