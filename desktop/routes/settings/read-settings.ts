import { join } from 'node:path';
import { Router } from 'express';
import { API_KEY_MASK } from '#shared/application/api-key-mask.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import { mapProviders } from '#shared/models/catalog.js';
import { FALLBACK_CHAT_MODEL } from '../../config/constants.js';
import { readChosenModel } from '../../utils/models/model-policy/provider-settings.js';
import { PROVIDER_KEY_SETTING } from '../../utils/models/providers/provider-keys.js';
import { listLanAddresses } from '../../utils/system/http/lan-addresses.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { DiagnosticsConsentKeeper } from './diagnostics-consent.js';
import type { SettingsRoutesContext } from './settings-routes-context.js';

export function createReadSettingsRoute(
  { settingsManager, getPort, KESTRELBAY_ROOT: dataRoot }: SettingsRoutesContext,
  diagnosticsConsent: DiagnosticsConsentKeeper,
) {
  const router = Router();

  router.get('/settings', onFailure({ error: 'Failed to get settings' }), async (_req, res) => {
    res.json(await describeSettings());
  });

  /** The fallbacks stand in for what was stored empty; what was never stored has its default already. */
  async function describeSettings(): Promise<SettingsAnswer> {
    const settings = settingsManager.getSettings();
    const cleanupErrors = await diagnosticsConsent.eraseLeftover(settings.diagnosticsConsent);
    const minConfidence: unknown = settings.timelineScanMinConfidence;
    return {
      paths: {
        projects: settings.projectsPath || join(dataRoot, 'projects'),
        memory: settings.memoryPath || join(dataRoot, 'memories'),
        codebase: settings.codebasePath || join(dataRoot, 'codebase'),
      },
      // Also for a key that does not open at the moment: it is still stored, and may open again.
      apiKeys: mapProviders((_provider, id) => (settings[PROVIDER_KEY_SETTING[id]] ? API_KEY_MASK : '')),
      selectedModel: settings.preferredModel || settings.chatModel || FALLBACK_CHAT_MODEL,
      models: mapProviders((_provider, id) => readChosenModel(id, settings)),
      privacy: { redactPII: Boolean(settings.redactPII) },
      autoUpdateEnabled: settings.autoUpdateEnabled !== false,
      autoUpdateLastCheckAt: settings.autoUpdateLastCheckAt || null,
      developerLogsEnabled: Boolean(settings.developerLogsEnabled),
      diagnosticsConsent: diagnosticsConsent.getEffective(settings.diagnosticsConsent),
      ...(cleanupErrors.length > 0 && { diagnosticsCleanupErrors: cleanupErrors }),
      anthropicShowThinking: Boolean(settings.anthropicShowThinking),
      anthropicThinkingInMemorySearch: Boolean(settings.anthropicThinkingInMemorySearch),
      lumoraChatOpenOnStartup: settings.lumoraChatOpenOnStartup !== false,
      userDateOfBirth: settings.userDateOfBirth || null,
      timelineScanLastRunAt: settings.timelineScanLastRunAt || null,
      timelineScanMinConfidence: typeof minConfidence === 'number' ? minConfidence : 0.4,
      setupCompleted: Boolean(settings.setupCompleted),
      configurationComplete: settings.configurationComplete || false,
      localBaseModel: settings.lumoraLocalBaseModel || '',
      twitterAutoImportEnabled: settings.twitterAutoImportEnabled !== false,
      onenoteAutoConvert: settings.onenoteAutoConvert === true,
      onenoteMdExporterPath: settings.onenoteMdExporterPath || '',
      lanBindEnabled: Boolean(settings.lanBindEnabled),
      lanAddress: listLanAddresses()[0] ?? null,
      serverPort: getPort(),
      crossConversationMemory: settings.crossConversationMemory || {},
    };
  }

  return router;
}
