/*
 * Offers the Cursor import over HTTP: its status, the choice of workspaces and profiles, a
 * progress stream, and two ways to start it. Both the manual and the unattended start go to the
 * same run object, which holds the state for all routes here. They answer at once, and clients
 * learn the outcome from the status or the stream. The unattended start first passes a row of
 * checks and names the one that stopped it.
 */
import { Router } from 'express';
import type { AutoImportDecision } from '#shared/imports/claude-code-import.js';
import type { CursorStatus, CursorWorkspaces } from '#shared/imports/cursor-database.js';
import {
  isForced,
  readAllowlist,
  readProfiles,
  textsOf,
} from '../../utils/imports/coding-tools/allowlists.js';
import { askCodingTools } from '../../utils/imports/coding-tools/coding-tools-reader.js';
import { resolveCursorWorkspaceRoot } from '../../utils/imports/cursor-import/locations.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { type CursorRunContext, createCursorRun } from './import-run.js';

const MAX_ID_LENGTH = 199;

/** Brings the chats of the Cursor editor into the memory store, from the workspaces that the user has chosen. */
export function createCursorImportRoutes(context: CursorRunContext) {
  const { activeProfileId, settingsManager } = context;
  const { runImport, getState, listeners, trackerPath } = createCursorRun(context);
  const router = Router();

  router.get('/cursor/status', (_req, res) => {
    const settings = settingsManager.getSettings();
    // A switch that was never set counts as on, for the import as well as for its deferral. The
    // profile list works the other way round: unset means that no profile has opted in.
    res.json({
      ...getState(),
      cursorInstalled: resolveCursorWorkspaceRoot() !== null,
      trackerPath,
      activeProfile: activeProfileId || null,
      cursorAutoImportEnabled: settings.cursorAutoImportEnabled !== false,
      cursorAutoImportDeferToNightly: settings.cursorAutoImportDeferToNightly !== false,
      cursorAutoImportAllowedProfiles: textsOf(settings.cursorAutoImportAllowedProfiles),
      cursorImportAllowedWorkspaces: textsOf(settings.cursorImportAllowedWorkspaces),
    } satisfies CursorStatus);
  });

  router.post('/cursor/auto-import-profiles', async (req, res) => {
    const profiles = readProfiles(req.body);
    // A null list is saved as undefined, which takes the setting back to "no profile has opted in"
    // and not to an empty choice.
    await settingsManager.saveSettings({ cursorAutoImportAllowedProfiles: profiles ?? undefined });
    res.json({ ok: true, cursorAutoImportAllowedProfiles: profiles });
  });

  router.get('/cursor/workspaces', onFailure({ ok: false, workspaces: [] }), async (_req, res) => {
    const inventory = await askCodingTools((call) => call('inventoryWorkspaces'));
    // The choice is read after the inventory, which may take a while, so a change made in the
    // meantime is included.
    const allowed = textsOf(settingsManager.getSettings().cursorImportAllowedWorkspaces);
    res.json({ ...inventory, allowed } satisfies CursorWorkspaces);
  });

  router.post('/cursor/workspaces/allowlist', async (req, res) => {
    const allowed = readAllowlist(req.body, { noun: 'workspace IDs', maxLength: MAX_ID_LENGTH });
    await settingsManager.saveSettings({ cursorImportAllowedWorkspaces: allowed });
    res.json({ ok: true, allowed });
  });

  router.get('/cursor/progress', (_req, res) => listeners.add(res, getState().progress));

  router.post('/cursor/sync-now', (_req, res) => {
    const { running, progress } = getState();
    // runImport would also turn down a second run, but only in its result, which is dropped below.
    // This check is what lets the client hear of it, together with how far the current run is.
    if (running) throw new Refusal(409, 'Import already in progress', { progress });
    // Not awaited, since an import can outlast a request. Running is set before runImport first
    // waits, so a status request that follows this answer already sees the run.
    void runImport('manual');
    res.json({ started: true, source: 'manual' });
  });

  router.get('/cursor/auto-import-check', (req, res) => {
    res.json(decideAutoImport(isForced(req.query.force)));
  });

  // The order decides which reason the caller gets when several apply. Being asked by night lifts
  // the deferral only; the switch, the profile list, a current run and a missing editor still stop
  // the import.
  function decideAutoImport(isAskedByNight: boolean): AutoImportDecision & Record<string, unknown> {
    const settings = settingsManager.getSettings();
    const { cursorAutoImportAllowedProfiles: allowedProfiles } = settings;
    if (!isAskedByNight && settings.cursorAutoImportDeferToNightly !== false) {
      return {
        autoImportEnabled: true,
        action: 'deferred-to-nightly',
        reason:
          'Cursor auto-import runs at the nightly schedule to avoid slowing the running app. Use Sync Now for an immediate run.',
      };
    }
    if (settings.cursorAutoImportEnabled === false) {
      return {
        autoImportEnabled: false,
        action: 'disabled',
        reason: 'Cursor auto-import is disabled in settings',
      };
    }
    // A list that is missing and one that lacks this profile both stop the import, but they are
    // told apart in the reason.
    if (!Array.isArray(allowedProfiles) || !allowedProfiles.includes(activeProfileId)) {
      return {
        autoImportEnabled: true,
        action: 'skipped',
        reason: Array.isArray(allowedProfiles)
          ? `Cursor auto-import not enabled for profile "${activeProfileId}"`
          : 'No profiles have Cursor auto-import enabled',
        activeProfile: activeProfileId,
        allowedProfiles: allowedProfiles ?? [],
      };
    }
    if (getState().running) {
      return { autoImportEnabled: true, action: 'skipped', reason: 'Import already in progress' };
    }
    if (!resolveCursorWorkspaceRoot()) {
      return {
        autoImportEnabled: true,
        action: 'no-cursor-install',
        reason: 'No Cursor workspace storage detected on this machine.',
      };
    }
    // The action says that the import has begun, not that it will find anything: with no workspace
    // allowed, the run still starts and ends with "no-allowed-workspaces".
    void runImport(isAskedByNight ? 'nightly' : 'auto');
    return { autoImportEnabled: true, action: 'importing', reason: 'Cursor auto-import started' };
  }

  return router;
}
