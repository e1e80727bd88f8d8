import { Router } from 'express';
import { createDiagnosticsConsentKeeper } from './diagnostics-consent.js';
import { createProviderKeyRoutes } from './provider-keys.js';
import { createReadSettingsRoute } from './read-settings.js';
import type { SettingsRoutesContext } from './settings-routes-context.js';
import { createUpdateSettingsRoute } from './update-settings.js';

/** The settings screens' view of the settings. The text of a provider key never leaves through here. */
export function createSettingsRoutes(context: SettingsRoutesContext) {
  const diagnosticsConsent = createDiagnosticsConsentKeeper(context);
  diagnosticsConsent.resume();

  const router = Router();
  router.use(createReadSettingsRoute(context, diagnosticsConsent));
  router.use(createUpdateSettingsRoute(context, diagnosticsConsent));
  router.use(createProviderKeyRoutes(context));
  return router;
}
