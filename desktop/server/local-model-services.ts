import { join } from 'node:path';
import { getDataFolders } from '../../src/backend/base/paths/data-root.js';
import type { LocalInference } from '../utils/local-models/local-inference-types.js';
import { loadStartupModel } from '../utils/local-models/startup-model.js';
import type { OcrService } from '../utils/ocr/ocr-types.js';
import type { VisionSidecar } from '../utils/vision/vision-sidecar-types.js';
import type { StartContext } from './create-context.js';
import type { ServiceModules } from './service-modules.js';

/** The services that run models on this machine. Each may be missing; the others do not notice. */
export function createLocalModelServices(
  context: StartContext,
  modules: ServiceModules,
  applicationDir: string,
) {
  const { KESTRELBAY_ROOT, debugLog } = context;
  const modelsDir = getDataFolders(KESTRELBAY_ROOT).LOCAL_MODELS_DIR_PATH;
  const localInference = modules.localInference?.createLocalInference(debugLog, modelsDir);
  if (localInference) void startLocalInference(localInference, context);
  return {
    localInference,
    ocr: createOcr(context, modules, join(applicationDir, 'desktop', 'ocr-assets', 'lang')),
    visionSidecar: createVisionSidecar(context, modules, { modelsDir, localInference }),
  };
}

/** Not waited for: loading the model runtime takes longer than everything else that the server starts with. */
async function startLocalInference(
  localInference: LocalInference,
  { settingsManager, debugLog }: StartContext,
): Promise<void> {
  try {
    await localInference.init();
    const settings = settingsManager.getSettings();
    if (settings.loadLocalModelOnStartup) await loadStartupModel(localInference, settings);
  } catch {
    debugLog('[server] local inference not started');
  }
}

function createOcr(
  { desktopApp, debugLog }: StartContext,
  modules: ServiceModules,
  langPath: string,
): OcrService | null {
  try {
    const ocr = modules.ocr?.createOcr(debugLog, {
      langPath,
      cachePath: join(desktopApp.userDataDir, 'ocr-cache'),
    });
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
  { modelsDir, localInference }: { modelsDir: string; localInference?: LocalInference },
): VisionSidecar | null {
  try {
    const sidecar = modules.visionSidecar?.createVisionSidecar(debugLog, {
      runtimeDir: join(KESTRELBAY_ROOT, 'local-runtimes', 'llama-mtmd'),
      modelsDir,
      // The two do not fit into the graphics memory together.
      onBeforeStart: async () => {
        await localInference?.unloadModel().catch(() => debugLog('[server] local model not unloaded'));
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
