/*
 * Serves the routes by which sessions of the coding assistant are found, imported and followed.
 * One tracker and one session import are made when the routes are created and shared by the
 * handlers, so that an import begun by one request is seen as running by the next. The sessions
 * are discovered anew for each request that needs them, and ids sent by a client are matched
 * against what was found. The settings hold which projects and profiles are allowed, and the last
 * two routes write them.
 */
import { Router } from 'express';
import type {
  ClaudeCodeProjects,
  ClaudeCodeSession,
  ClaudeCodeSessions,
  ClaudeCodeStatus,
} from '#shared/imports/claude-code-import.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { getDefaultBasePath } from '../../utils/imports/claude-code-import/discover-sessions.js';
import { isForced, readAllowlist, readProfiles } from '../../utils/imports/coding-tools/allowlists.js';
import { askCodingTools } from '../../utils/imports/coding-tools/coding-tools-reader.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { createAutoImport, readAllowedProjects } from './auto-import.js';
import { createSessionImport, type ImportRunContext } from './import-run.js';
import { createImportTracker } from './import-tracker.js';
import { listProjects } from './list-projects.js';

/**
 * The tracker is left out because it is made below from the root folder and the active profile.
 */
type ClaudeCodeImportContext = Omit<ImportRunContext, 'tracker'> &
  Pick<RouteContext, 'activeProfileId' | 'KESTRELBAY_ROOT'>;

const MAX_PROJECT_LENGTH = 499;
const UNDER_WAY = 'Import already in progress';

/** Brings what was said to the coding assistant into the memory store: chosen sessions at once, others at night. */
export function createClaudeCodeImportRoutes(context: ClaudeCodeImportContext) {
  const { activeProfileId, settingsManager, KESTRELBAY_ROOT } = context;
  const tracker = createImportTracker(KESTRELBAY_ROOT, activeProfileId);
  const sessionImport = createSessionImport({ ...context, tracker });
  // The automatic import gets the same session import as the routes, so both report to one running
  // state.
  const checkAutoImport = createAutoImport({ activeProfileId, settingsManager, sessionImport, tracker });
  const router = Router();

  router.get('/claude-code/discover', async (req, res) => {
    const basePath = textOf(req.query.path) || getDefaultBasePath();
    // One after the other on purpose: the tracked sessions are read once discovery has ended, so
    // they are no older than the sessions they are compared with.
    const [found, tracked] = [await discover(basePath), await tracker.read()];
    const sessions = found.map((session) => ({
      ...session,
      alreadyImported: tracked.isImported(session),
    }));
    res.json({ basePath, sessions, count: sessions.length } satisfies ClaudeCodeSessions);
  });

  router.post('/claude-code/import', async (req, res) => {
    // Tested first so that no discovery is begun while another import is running.
    if (sessionImport.getState().running) throw new Refusal(409, UNDER_WAY);
    const { sessionIds, basePath } = recordOf(req.body);
    // As a set, an id given twice counts once: a, a and b ask for two sessions. Ids that match
    // nothing are passed over as long as one other matches.
    const wanted = new Set(listOf(sessionIds));
    if (wanted.size === 0) throw new Refusal(400, 'sessionIds array required');
    const found = await discover(textOf(basePath) || getDefaultBasePath());
    const sessions = found.filter(({ sessionId }) => wanted.has(sessionId));
    if (sessions.length === 0) throw new Refusal(404, 'No matching sessions found');
    // Discovery has been awaited since the first test, and another request may have begun an
    // import meanwhile. A run that cannot start then ends in the same 409.
    if (!sessionImport.runImportBatch(sessions)) throw new Refusal(409, UNDER_WAY);
    res.json({
      started: true,
      total: sessions.length,
      sessionIds: sessions.map(({ sessionId }) => sessionId),
    });
  });

  router.get('/claude-code/auto-import-check', async (req, res) => {
    res.json(await checkAutoImport(isForced(req.query.force)));
  });

  router.get('/claude-code/progress', (_req, res) => {
    // The response is left open and handed over together with the present state, so whoever joins
    // halfway has a place to begin from.
    sessionImport.listeners.add(res, { type: 'state', ...sessionImport.getState() });
  });

  router.get('/claude-code/status', (_req, res) => {
    const settings = settingsManager.getSettings();
    // Undefined fields would vanish from the JSON, so what is not set is sent as null.
    res.json({
      ...sessionImport.getState(),
      activeProfile: activeProfileId || null,
      ccAutoImportAllowedProfiles: settings.ccAutoImportAllowedProfiles ?? null,
      ccImportAllowedProjects: readAllowedProjects(settings),
    } satisfies ClaudeCodeStatus);
  });

  router.get('/claude-code/projects', onFailure({ ok: false, projects: [] }), async (_req, res) => {
    const sessions = await discover(getDefaultBasePath());
    res.json({
      ok: true,
      projects: listProjects(sessions, await tracker.read()),
      allowed: readAllowedProjects(settingsManager.getSettings()),
    } satisfies ClaudeCodeProjects);
  });

  router.post('/claude-code/projects/allowlist', async (req, res) => {
    const allowed = readAllowlist(req.body, { noun: 'projectDir strings', maxLength: MAX_PROJECT_LENGTH });
    await settingsManager.saveSettings({ ccImportAllowedProjects: allowed });
    res.json({ ok: true, allowed });
  });

  router.post('/claude-code/auto-import-profiles', async (req, res) => {
    const profiles = readProfiles(req.body);
    // A null from the reader is saved as undefined, that is, as not set, while the client gets the
    // null back, just as the status route reports it.
    await settingsManager.saveSettings({ ccAutoImportAllowedProfiles: profiles ?? undefined });
    res.json({ ok: true, ccAutoImportAllowedProfiles: profiles });
  });

  return router;
}

function discover(basePath: string): Promise<ClaudeCodeSession[]> {
  return askCodingTools((call) => call('discoverSessions', basePath));
}
