/*
 * Answers HTTP requests about which model does the background work and where that work lately
 * went, and lets the user change it. The reading routes combine the current settings with the
 * engine's status, the downloaded files and the logs. The writing routes check their input first,
 * so a refused request saves nothing, and then go through save, which also derives the mode for
 * the answer. The local engine may be absent or failing: the routes then go on with an empty list
 * of files.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { RoutingAnswer, RoutingMode } from '#shared/models/routing.js';
import { HOUR_MS } from '#shared/values/durations.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import { listFunctions } from '../../utils/models/model-policy/background-functions.js';
import {
  applyMode,
  clearChoice,
  deriveMode,
  rememberChoice,
} from '../../utils/models/model-policy/processing-dial.js';
import { summarizeRecentRouting } from '../../utils/models/model-policy/recent-routing.js';
import { describeRouting, selectableModels } from '../../utils/models/model-policy/routing-report.js';
import { routingLog } from '../../utils/models/routing-log/routing-log.js';
import { summarizeDecisions } from '../../utils/models/routing-log/summarize-decisions.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { LocalModelRoutesContext } from './local-models-context.js';

const RECENT_HOURS = 24;
/**
 * Seven days, the longest window a request can ask for.
 */
const MAX_HOURS = 168;
const DEFAULT_ENTRIES = 500;
const MAX_ENTRIES = 2000;

/** Which model does which work in the background, where it went, and how to change it. */
export function createModelPolicyRoutes({
  settingsManager,
  localInference,
  getUsageLog,
}: LocalModelRoutesContext) {
  const router = Router();

  /** Where work would run can be told without the engine. */
  async function listDownloadedFiles(): Promise<string[]> {
    // Without an engine this is undefined, and after a failed listing it is an empty array. Both
    // end as an empty list, so callers need no error handling of their own.
    const models = await localInference?.listModels().catch(() => []);
    return (models ?? []).map(({ filename }) => filename);
  }

  // The change is worked out from the stored settings handed to the callback, not from a copy that
  // the route read earlier. The mode is derived from what the save resolves to, so it describes
  // the settings after the change.
  async function save<Patch extends Partial<SettingsValues>>(
    change: (stored: SettingsValues) => Patch,
  ): Promise<{ mode: RoutingMode }> {
    return { mode: deriveMode(await settingsManager.changeSettings(change)) };
  }

  router.get('/model-policy/routing', async (_req, res) => {
    const settings = settingsManager.getSettings();
    // The two questions to the engine run side by side. Each has its own catch, because a single
    // rejection would make Promise.all fail and leave the whole report unanswered.
    const [localStatus, downloadedLocalModels] = await Promise.all([
      localInference?.getStatus().catch(() => null),
      listDownloadedFiles(),
    ]);
    // A sliding window: the last 24 hours counted back from now, not the current calendar day.
    const sinceMs = systemClock.now() - RECENT_HOURS * HOUR_MS;
    res.json({
      ...describeRouting(settings, { localStatus, downloadedLocalModels }),
      recent: await summarizeRecentRouting(getUsageLog(), sinceMs),
      choices: selectableModels(settings, downloadedLocalModels),
    } satisfies RoutingAnswer);
  });

  router.get('/model-policy/decisions', async (req, res) => {
    const windowHours = readCount(req.query.hours, { otherwise: RECENT_HOURS, highest: MAX_HOURS });
    const limit = readCount(req.query.limit, { otherwise: DEFAULT_ENTRIES, highest: MAX_ENTRIES });
    const sinceMs = systemClock.now() - windowHours * HOUR_MS;
    const { available, entries } = await routingLog.read({ sinceMs, limit });
    // The summary counts just the entries that were read, so the limit bounds it as well. The
    // window is sent back as it was applied: a request for 500 hours is answered with 168.
    res.json({ available, windowHours, byFeature: summarizeDecisions(entries), entries });
  });

  router.post('/model-policy/function', async (req, res) => {
    const { key, model } = req.body ?? {};
    const entry = listFunctions().find((each) => each.key === key);
    if (!entry) throw new Refusal(400, `Unknown function "${key}".`);
    if (!entry.governed || !entry.migrated) {
      throw new Refusal(
        409,
        `"${entry.label}" does not read the resolver yet, so an assignment here would do nothing.`,
        { reason: entry.ungovernedReason ?? 'Call site not yet migrated.' },
      );
    }
    // A missing, empty or non-string model becomes null, and null clears the function's choice
    // instead of being refused.
    const chosen = readModel(model);
    const saved = await save((stored) =>
      chosen ? rememberChoice(entry.key, chosen, stored) : clearChoice(entry.key, stored),
    );
    res.json({ key, model: chosen, ...saved });
  });

  router.post('/model-policy/defaults', async (req, res) => {
    const localModel = readModel(req.body?.localModel);
    const cloudModel = readModel(req.body?.cloudModel);
    // A cloud model as the local default would silently send all that work to a paid provider.
    if (localModel && !isLocalModelId(localModel)) {
      throw new Refusal(400, 'The local default must be a local model.');
    }
    if (cloudModel && isLocalModelId(cloudModel)) {
      throw new Refusal(400, 'The cloud default must be a cloud model.');
    }
    if (!localModel && !cloudModel) {
      throw new Refusal(400, 'Nothing to set — expected localModel and/or cloudModel.');
    }
    // Spreading null adds no key, so a default that the request leaves out is absent from the
    // patch and from the answer. With only localModel given, the patch is just defaultLocalModel.
    const patch = {
      ...(localModel && { defaultLocalModel: localModel }),
      ...(cloudModel && { processingModel: cloudModel }),
    };
    res.json({ ...patch, ...(await save(() => patch)) });
  });

  router.post('/model-policy/mode', async (req, res) => {
    const mode: unknown = req.body?.mode;
    if (mode === 'hybrid') {
      throw new Refusal(400, 'Hybrid describes a mixed configuration; set individual functions instead.');
    }
    if (mode !== 'local' && mode !== 'cloud') {
      throw new Refusal(400, `Unknown mode "${mode}". Expected "local" or "cloud".`);
    }
    // The files are listed before saving because the change callback returns its patch directly
    // and cannot wait for the engine.
    const downloadedLocalModels = await listDownloadedFiles();
    const saved = await save((stored) => applyMode(mode, stored, { downloadedLocalModels }));
    res.json({ ...saved, applied: mode });
  });

  return router;
}

function readModel(value: unknown): string | null {
  return typeof value === 'string' && value ? value : null;
}

function readCount(value: unknown, { otherwise, highest }: { otherwise: number; highest: number }): number {
  // Missing, unreadable and zero values take the default, the rest is held between 1 and the
  // highest. For hours, "abc" and "0" give 24, "-3" gives 1 and "500" gives 168. Fractions are
  // kept: "2.5" stays 2.5.
  return Math.min(highest, Math.max(1, Number(value) || otherwise));
}
