import type { SettingsValues } from '../../settings/settings-values.js';
import { localModelFilename } from '../model-id/model-id.js';
import type { DownloadedModel, LocalInference } from './local-inference-types.js';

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
  const model = (await localInference.listModels()).find((each) => isMatch(each, target));
  if (model) await localInference.loadModel(model.filename);
}

function isMatch({ filename, name }: DownloadedModel, target: string): boolean {
  return filename === target || name === target || filename.toLowerCase().includes(target.toLowerCase());
}
