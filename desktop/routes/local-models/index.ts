import { Router } from 'express';
import { createDownloadRoute } from './download.js';
import type { LocalModelRoutesContext } from './local-models-context.js';
import { createModelPolicyRoutes } from './model-policy.js';
import { createModelRoutes } from './models.js';
import { createToolSelectionRoutes } from './tool-selection.js';
import { createVisionRuntimeRoutes } from './vision-runtime.js';

/** The models on this machine, and which work goes to them. */
export function createLocalModelRoutes(context: LocalModelRoutesContext) {
  return Router().use(
    createDownloadRoute(context),
    createVisionRuntimeRoutes(context),
    createToolSelectionRoutes(context),
    // Takes every name that is left, to delete the model.
    createModelRoutes(context),
    createModelPolicyRoutes(context),
  );
}
