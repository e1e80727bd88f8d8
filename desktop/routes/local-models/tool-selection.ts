/*
 * Shows which built-in tools are switched on for local models and saves a new selection. The
 * execution policy filters names both on reading and on saving, so a stored name that the policy
 * no longer lets through drops out of the answer.
 */
import { Router } from 'express';
import type { LocalModelTools } from '#shared/models/local-models.js';
import { filterV1ToolNames, filterV1Tools } from '../../config/v1-execution-policy.js';
import {
  DEFAULT_LOCAL_TOOLS,
  MAX_LOCAL_TOOLS,
} from '../../utils/assistant/lumora-streaming/local-model-tools.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { LocalModelRoutesContext } from './local-models-context.js';

/** Which tools local models may call. */
export function createToolSelectionRoutes({ settingsManager, getBuiltInTools }: LocalModelRoutesContext) {
  const router = Router();

  router.get('/local-models/tools', (_req, res) => {
    const saved = filterV1ToolNames(settingsManager.getSettings().localModelTools);
    // An empty selection is not told apart from a missing one: after saving no tools, the next
    // read shows the defaults as enabled.
    const enabled = saved.length > 0 ? saved : DEFAULT_LOCAL_TOOLS;
    res.json({
      tools: filterV1Tools(getBuiltInTools()).map(({ name, description = '' }) => ({
        name,
        description,
        enabled: enabled.includes(name),
      })),
      maxTools: MAX_LOCAL_TOOLS,
      defaults: [...DEFAULT_LOCAL_TOOLS],
    } satisfies LocalModelTools);
  });

  router.post('/local-models/tools', async (req, res) => {
    const tools: unknown = req.body?.tools;
    if (!Array.isArray(tools)) throw new Refusal(400, 'tools must be an array of tool name strings');
    const names = tools.filter((name) => typeof name === 'string');
    // Filtering comes before cutting, so names that the policy drops take up no places. Surplus
    // names are left out without an error, and the count in the answer shows how many were kept.
    const localModelTools = filterV1ToolNames(names).slice(0, MAX_LOCAL_TOOLS);
    await settingsManager.saveSettings({ localModelTools });
    res.json({ success: true, count: localModelTools.length, maxTools: MAX_LOCAL_TOOLS });
  });

  return router;
}
