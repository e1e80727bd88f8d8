import type { AutoImportDecision, ClaudeCodeSession } from '#shared/imports/claude-code-import.js';
import type { RouteContext } from '../../server/route-context.js';
import { getDefaultBasePath } from '../../utils/imports/claude-code-import/discover-sessions.js';
import { askCodingTools } from '../../utils/imports/coding-tools/coding-tools-reader.js';
import type { SessionImport } from './import-run.js';
import type { ImportTracker, TrackedSessions } from './import-tracker.js';

type AutoImportContext = Pick<RouteContext, 'activeProfileId' | 'settingsManager'> & {
  sessionImport: Pick<SessionImport, 'getState' | 'runImportBatch'>;
  tracker: ImportTracker;
};

const DEFAULT_MIN_MESSAGES = 8;
const UNDER_WAY = {
  autoImportEnabled: true,
  action: 'skipped',
  reason: 'Import already in progress',
};

/** Imports one session that the user has opted in, and what is new in earlier ones, or tells why not. */
export function createAutoImport({
  activeProfileId,
  settingsManager,
  sessionImport,
  tracker,
}: AutoImportContext) {
  return async function checkAutoImport(
    isForced: boolean,
  ): Promise<AutoImportDecision & Record<string, unknown>> {
    const settings = settingsManager.getSettings();
    if (!isForced && settings.ccAutoImportDeferToNightly !== false) {
      return {
        autoImportEnabled: true,
        action: 'deferred-to-nightly',
        reason:
          'Auto-import runs at the nightly schedule to avoid slowing the running app. Use the Sync Now button for an immediate run.',
      };
    }
    if (settings.ccAutoImportEnabled === false) {
      return { autoImportEnabled: false, action: 'disabled', reason: 'Auto-import is disabled in settings' };
    }
    const allowedProfiles = settings.ccAutoImportAllowedProfiles;
    if (!Array.isArray(allowedProfiles) || !allowedProfiles.includes(activeProfileId)) {
      return {
        autoImportEnabled: true,
        action: 'skipped',
        activeProfile: activeProfileId,
        allowedProfiles: allowedProfiles ?? [],
        reason: Array.isArray(allowedProfiles)
          ? `Auto-import not enabled for profile "${activeProfileId}"`
          : 'No profiles have auto-import enabled',
      };
    }
    if (sessionImport.getState().running) return UNDER_WAY;

    const minMessages = settings.ccAutoImportMinMessages || DEFAULT_MIN_MESSAGES;
    const sessions = await askCodingTools((call) => call('discoverSessions', getDefaultBasePath()));
    const allowedProjects = readAllowedProjects(settings);
    const totalSessions = sessions.length;
    if (allowedProjects.length === 0) {
      return {
        autoImportEnabled: true,
        action: 'no-allowed-projects',
        reason:
          'No CC projects are in the allowlist. Pick which projects to auto-import in the Importers panel.',
        totalSessions,
        allowedProjects,
      };
    }
    const tracked = await tracker.read();
    const eligible = sessions.filter(
      (session) =>
        (allowedProjects.includes(session.projectDir) || allowedProjects.includes(session.projectName)) &&
        !tracked.isImported(session) &&
        session.assistantCount >= minMessages,
    );
    const batch = chooseNext(eligible, tracked);
    const [session] = batch;
    if (!session) {
      return {
        autoImportEnabled: true,
        action: 'none_eligible',
        reason: `No unimported sessions with ${minMessages}+ assistant messages`,
        totalSessions,
        alreadyImported: sessions.filter(tracked.isImported).length,
      };
    }
    if (!sessionImport.runImportBatch(batch, 'auto')) return UNDER_WAY;
    const { sessionId, projectName, messageCount, assistantCount } = session;
    return {
      autoImportEnabled: true,
      action: 'importing',
      sessionId,
      projectName,
      messageCount,
      assistantCount,
      reason: `Auto-importing newest eligible session (${eligible.length} total eligible)`,
    };
  };
}

/**
 * The newest that was never imported; those that have failed come last, the one that failed longest ago first. Behind it
 * all that have gone on since their import: a session in use every day would otherwise take the place of all others.
 */
function chooseNext(eligible: ClaudeCodeSession[], tracked: TrackedSessions): ClaudeCodeSession[] {
  const failedAt = ({ sessionId }: ClaudeCodeSession) => tracked.failedAt(sessionId);
  const hasGoneOn = ({ sessionId }: ClaudeCodeSession) => tracked.keptUntil(sessionId) !== '';
  const [next] = eligible
    .filter((session) => !hasGoneOn(session))
    .sort((a, b) => (failedAt(a) < failedAt(b) ? -1 : Number(failedAt(a) > failedAt(b))));
  return [...(next ? [next] : []), ...eligible.filter(hasGoneOn)];
}

export function readAllowedProjects({
  ccImportAllowedProjects: allowed,
}: {
  ccImportAllowedProjects?: unknown;
}): string[] {
  return Array.isArray(allowed) ? allowed : [];
}
