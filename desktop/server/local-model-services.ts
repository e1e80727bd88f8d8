import { join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import type { LocalInference } from '../utils/models/local-models/local-inference-types.js';
import { loadStartupModel } from '../utils/models/local-models/startup-model.js';
import type { StartContext } from './create-context.js';
import type { ServiceModules } from './service-modules.js';

/** The services that run models on this machine. Text recognition and vision may be missing; the others do not notice. */
export function createLocalModelServices(context: StartContext, modules: ServiceModules) {
  const { KESTRELBAY_ROOT, debugLog, desktopApp } = context;
  const modelsDir = getDataFolders(KESTRELBAY_ROOT).LOCAL_MODELS_DIR_PATH;
  const localInference = modules.localInference.createLocalInference(debugLog, modelsDir);
  void loadModelAtStart(localInference, context);
  const ocr = modules.ocr?.createOcr(debugLog) ?? null;
  desktopApp.on('before-quit', () => ocr?.terminate());
  const sidecar = modules.visionSidecar?.createVisionSidecar(debugLog, {
    runtimeDir: join(KESTRELBAY_ROOT, 'local-runtimes', 'llama-mtmd'),
    modelsDir,
    // The two do not fit into the graphics memory together.
    onBeforeStart: () => localInference.unloadModel(),
  });
  desktopApp.on('before-quit', () => sidecar?.stop());
  return { localInference, ocr, visionSidecar: sidecar ?? null };
}

/** Not waited for. Without a model to load, the runtime does not even start: many never need it. */
async function loadModelAtStart(
  localInference: LocalInference,
  { settingsManager, debugLog }: StartContext,
): Promise<void> {
  try {
    const settings = settingsManager.getSettings();
    if (settings.loadLocalModelOnStartup) await loadStartupModel(localInference, settings);
  } catch {
    debugLog('[server] local model not loaded');
  }
}
