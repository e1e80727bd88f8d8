/*
 * Puts HTTP routes in front of a single distillation instance, which the factory makes when it is
 * called. The status, run and stop routes and a delayed periodic check all work on that instance,
 * so a run begun by one is seen by the others. Settings and stored topics take another way,
 * through the settings and notebook managers.
 */
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type {
  DistillationSettings,
  DistillationState,
  DistilledTopics,
} from '#shared/memory/distillation.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  createDistillation,
  type DistillationServices,
  TOPIC_DOMAIN,
} from '../utils/knowledge/distillation/distillation.js';
import {
  DEFAULT_MAX_CLUSTERS,
  DEFAULT_MIN_MEMORIES,
  readDistillationSettings,
} from '../utils/knowledge/distillation/distillation-settings.js';
import { runStartedBy } from '../utils/models/usage-log/started-by-hand.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { readNumber } from './memory/requests.js';

/** The start of the application has enough to do. */
const FIRST_CHECK_DELAY_MS = 120_000;

export function createDistillationRoutes(context: DistillationServices) {
  const { activeProfileId, notebookManager, settingsManager, clock = systemClock } = context;
  const distillation = createDistillation(context);
  // The method is handed over without its object, so it must not rely on `this`.
  clock.after(FIRST_CHECK_DELAY_MS, distillation.runPeriodicDistillation);
  const router = Router();

  router.get('/distillation/status', (_req, res) => {
    res.json(distillation.getState() satisfies DistillationState);
  });

  router.get('/distillation/topics', async (req, res) => {
    const profileId = textOf(req.query.profileId) || activeProfileId;
    const pages = await notebookManager.listPages(profileId, TOPIC_DOMAIN);
    const topics = pages.map(({ id, title, createdAt }) => ({ id, title, createdAt }));
    res.json({ topics, count: topics.length } satisfies DistilledTopics);
  });

  router.post('/distillation/run', (req, res) => {
    const body = recordOf(req.body);
    // `??` replaces only null and undefined, so a 0 from `readNumber` stays 0.
    const minMemories = readNumber(body.minMemories) ?? DEFAULT_MIN_MEMORIES;
    const maxClusters = readNumber(body.maxClusters) ?? DEFAULT_MAX_CLUSTERS;
    // A falsy result means that no run began, hence the 409. Nothing is awaited here: the answer
    // confirms the start, and the outcome has to be read from the status route.
    if (!runStartedBy('user', () => distillation.startDistillation(minMemories, maxClusters))) {
      throw new Refusal(409, 'Distillation already running');
    }
    res.json({ started: true, minMemories, maxClusters });
  });

  router.post('/distillation/stop', (_req, res) => {
    distillation.stopDistillation();
    res.json({ success: true });
  });

  router.get('/distillation/settings', (_req, res) => {
    const settings = readDistillationSettings(settingsManager.getSettings(), activeProfileId);
    res.json(settings satisfies DistillationSettings);
  });

  router.post('/distillation/settings', async (req, res) => {
    const { enabled, intervalDays, minMemories, maxClusters } = recordOf(req.body);
    // A field that is absent or of the wrong type is left out, since spreading `false` adds
    // nothing. `{ enabled: false, intervalDays: "7" }` becomes `{ distillationEnabled: false }`.
    const changes = {
      ...(typeof enabled === 'boolean' && { distillationEnabled: enabled }),
      ...(typeof intervalDays === 'number' && { distillationIntervalDays: intervalDays }),
      ...(typeof minMemories === 'number' && { distillationMinMemories: minMemories }),
      ...(typeof maxClusters === 'number' && { distillationMaxClusters: maxClusters }),
    };
    await settingsManager.saveSettings(changes);
    // The answer echoes the accepted changes under their stored names, not under those of the
    // request.
    res.json({ success: true, ...changes });
  });

  return router;
}
