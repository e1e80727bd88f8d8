import { mkdirSync } from 'node:fs';
import { getDataFolders } from '#base/paths/data-root.js';
import { createBoundApiOriginAttempt } from '../security/bound-api-origin.js';
import { changeProfileMetadata, readMetadata } from '../utils/system/profiles/profile-metadata.js';
import { createProfileRegistry, type ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { prepareProfileStorage } from '../utils/system/profiles/profile-storage.js';
import { type CompositionOptions, startRealEmbeddedServer } from './compose.js';
import { publishEnvironment } from './environment.js';
import type { ServerHost } from './server-host.js';
import { reportStartFailure } from './server-status.js';

/**
 * Starts the server for the active profile, which the user may have to choose first. Never rejects: a failure is
 * shown to the user, and the application runs on without a server. Call it once per process.
 */
export async function startEmbeddedServer(
  host: ServerHost,
  { serviceLoaders }: Pick<CompositionOptions, 'serviceLoaders'> = {},
): Promise<void> {
  const { settings, log, dataRoot } = host;
  const originAttempt = createBoundApiOriginAttempt(host.apiOrigin);
  try {
    await host.unlocked;
    log.refreshDevLogsFlag();
    const profilesRoot = getDataFolders(dataRoot).PROFILES_ROOT;
    mkdirSync(profilesRoot, { recursive: true });
    const registry = createProfileRegistry({ profilesRoot });

    const activeProfileId = await host.ensureActiveProfile(registry);
    const profile = registry.resolveSelection(activeProfileId);
    if (!profile.ok) throw new Error(profile.error.message);
    await markAssistantProfile(registry, host);
    await settings.openProfile(profile.path, { isOnlyPerson: registry.isOnlyPerson(activeProfileId) });

    const { resolvedPaths, logsDir } = await prepareProfileStorage(profile.path, settings);
    publishEnvironment({ settings: settings.getSettings(), resolvedPaths, profileDir: profile.path });
    await startRealEmbeddedServer({
      host,
      originAttempt,
      profile: { activeProfileId, diagnosticsLogsDir: logsDir, resolvedPaths },
      serviceLoaders,
    });
  } catch (error) {
    originAttempt.fail();
    reportStartFailure(host, error);
  }
}

/** The profile of the coding assistant was once created without a type and would be listed among the people. */
async function markAssistantProfile(registry: ProfileRegistry, { log }: ServerHost): Promise<void> {
  try {
    const profile = registry.resolveSelection('claude-code');
    if (!profile.ok || readMetadata(profile.path)?.type) return;
    await changeProfileMetadata(profile.path, (metadata) => ({ ...metadata, type: 'ai' }));
  } catch {
    log.debugLog('[server] assistant profile not marked');
  }
}
