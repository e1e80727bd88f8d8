import { join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import type { LocalInference } from '../utils/models/local-models/local-inference-types.js';
import { loadStartupModel } from '../utils/models/local-models/startup-model.js';
import type { OcrService } from '../utils/models/ocr/ocr-types.js';
import type { VisionSidecar } from '../utils/models/vision/vision-sidecar-types.js';
import type { StartContext } from './create-context.js';
import type { ServiceModules } from './service-modules.js';

/** The services that run models on this machine. Text recognition and vision may be missing; the others do not notice. */
export function createLocalModelServices(context: StartContext, modules: ServiceModules) {
  const { KESTRELBAY_ROOT, debugLog } = context;
  const modelsDir = getDataFolders(KESTRELBAY_ROOT).LOCAL_MODELS_DIR_PATH;
  const localInference = modules.localInference.createLocalInference(debugLog, modelsDir);
  void loadModelAtStart(localInference, context);
  return {
    localInference,
    ocr: createOcr(context, modules),
    visionSidecar: createVisionSidecar(context, modules, { modelsDir, localInference }),
  };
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

function createOcr({ desktopApp, debugLog }: StartContext, modules: ServiceModules): OcrService | null {
  try {
    const ocr = modules.ocr?.createOcr(debugLog);
    if (!ocr) return null;
    desktopApp.on('before-quit', () => ocr.terminate());
    return ocr;
  } catch {
    debugLog('[server] text recognition not available');
    return null;
  }
}

function createVisionSidecar(
  { KESTRELBAY_ROOT, desktopApp, debugLog }: StartContext,
  modules: ServiceModules,
  { modelsDir, localInference }: { modelsDir: string; localInference: LocalInference },
): VisionSidecar | null {
  try {
    const sidecar = modules.visionSidecar?.createVisionSidecar(debugLog, {
      runtimeDir: join(KESTRELBAY_ROOT, 'local-runtimes', 'llama-mtmd'),
      modelsDir,
      // The two do not fit into the graphics memory together.
      onBeforeStart: async () => {
        await localInference.unloadModel().catch(() => debugLog('[server] local model not unloaded'));
      },
    });
    if (!sidecar) return null;
    desktopApp.on('before-quit', () => sidecar.stop());
    return sidecar;
  } catch {
    debugLog('[server] vision sidecar not available');
    return null;
  }
}
