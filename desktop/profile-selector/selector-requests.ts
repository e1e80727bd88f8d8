/*
 * Answers the requests of the selector's page, keyed by channel, each wrapped so that a failure
 * becomes data the page can show. Selecting a profile checks its folder, saves it as the active
 * one and only then completes the choice that the selector is waiting on. Importing takes two
 * requests: a preview, which hands the archive's path to the page, and the import, which gets that
 * path back with a name. Nothing is kept here between requests; what lasts is in the settings and
 * the profile folders.
 */
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import { SETTINGS_CATEGORY } from '#shared/exports/data-management.js';
import { errorMessage, isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { Settings } from '../settings/settings.js';
import { addPartnership, getPartnerships, removePartnership } from '../utils/system/profiles/partnerships.js';
import { createProfileFromBackup } from '../utils/system/profiles/profile-from-backup.js';
import type { ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { isNewComputer, takeOverSettings } from '../utils/system/profiles/settings-from-backup.js';
import { previewBackup } from './backup-preview.js';
import { createProfile } from './create-profile.js';
import { summarizeProfiles } from './profile-summaries.js';

type SelectorRequestsOptions = {
  settings: Pick<Settings, 'getSettings' | 'changeSettings' | 'saveSettings'>;
  registry: ProfileRegistry;
  profilesRoot: string;
  /** Null when the user cancels. */
  pickBackup(): Promise<string | null>;
  /**
   * Closes the selector and lets the start go on, so it must be called only after the choice has
   * been saved.
   */
  completeChoice(profileId: string): void;
  debugLog(...values: unknown[]): void;
};

type Answer = (argument: unknown) => unknown;

/** What the selector's page may ask for, by channel. A failure is answered as `{ error }`, never thrown. */
export function createSelectorRequests(options: SelectorRequestsOptions): Record<string, Answer> {
  const { settings, registry, profilesRoot, pickBackup, completeChoice, debugLog } = options;

  async function selectProfile(id: unknown) {
    if (typeof id !== 'string' || id === '') throw new Error('id required');
    const folder = registry.resolveSelection(id);
    if (!folder.ok) throw new Error(folder.error.message);
    // Both folders are resolved before the save, so a profile with one unusable path leaves the
    // settings as they were.
    const projects = resolveWithinRoot(folder.path, 'projects');
    const memories = resolveWithinRoot(folder.path, 'memories');
    if (!projects.ok || !memories.ok) throw new Error('Profile storage paths could not be resolved safely');
    // Saved before the choice is completed: if this fails, the window stays open and the page
    // shows the error. Resetting `forceProfileSelector` lets the next start use this profile
    // without asking again.
    await settings.saveSettings({
      activeProfileId: id,
      lastProfileId: id,
      forceProfileSelector: false,
      projectsPath: projects.path,
      memoryPath: memories.path,
    });
    completeChoice(id);
    return { ok: true };
  }

  async function preview(archivePath: string | null | undefined) {
    // Null comes from a cancelled dialog, undefined from settings that name no backup.
    if (!archivePath) return { canceled: true };
    const backup = await previewBackup(archivePath, profilesRoot);
    const hasSettings = backup.manifest.categories.some(({ id }) => id === SETTINGS_CATEGORY);
    // Settings in the archive are announced only where they would also be used, which is on a new
    // computer.
    return { ...backup, bringsSettings: hasSettings && isNewComputer(settings) };
  }

  /** The one that the user has chosen among their backups, before the application has started anew. */
  async function previewChosen() {
    const { backupToRestore } = settings.getSettings();
    // Whoever opens the selector again comes for something else.
    if (backupToRestore) await settings.saveSettings({ backupToRestore: undefined });
    // Still the value read above, though the setting is cleared by now. A preview that fails is
    // therefore not repeated at the next opening.
    return preview(backupToRestore);
  }

  async function importBackup(request: unknown) {
    const { archivePath, name } = recordOf(request);
    // The profile comes first: if this throws, no settings are taken over from the backup.
    const imported = await createProfileFromBackup({
      archivePath: textOf(archivePath),
      name: textOf(name),
      profilesRoot,
    });
    // True when the backup's settings were used. Their file was counted as skipped by the import,
    // so a count of 1 is reported as 0.
    const hasSettings = await takeOverSettings(textOf(archivePath), settings, debugLog);
    debugLog('A backup was imported as a new profile');
    // The page says of what was skipped that it was not imported, which their file then was.
    return hasSettings ? { ...imported, skipped: imported.skipped - 1 } : imported;
  }

  async function linkProfiles(request: unknown) {
    if (!isRecord(request) || !textOf(request.human) || !textOf(request.agent)) {
      throw new Error('human and agent profile IDs required');
    }
    // Other fields that the page sent are passed on as they are; the two identifiers are passed as
    // text.
    const { human, agent, ...rest } = request;
    const partnership = await addPartnership(
      settings,
      { ...rest, human: textOf(human), agent: textOf(agent) },
      new Date(),
    );
    return { success: true, partnership };
  }

  async function unlinkProfiles(id: unknown) {
    if (typeof id !== 'string' || id === '') throw new Error('id required');
    await removePartnership(settings, id);
    return { success: true };
  }

  // `emptyAnswer` keeps the shape that the page reads even on failure: a list that cannot be read
  // is answered as `{ profiles: [], error }`.
  function answering(answer: Answer, emptyAnswer: object = {}): Answer {
    return async (argument) => {
      try {
        // The `await` is needed here: a promise returned without it would reject outside this
        // `try`.
        return await answer(argument);
      } catch (error) {
        debugLog(error);
        return { ...emptyAnswer, error: errorMessage(error) };
      }
    };
  }

  // The keys must match the requests in `PROFILES_BRIDGE`, and each of them is registered as a
  // channel by the selector.
  return {
    'profiles:list': answering(() => ({ profiles: summarizeProfiles(registry) }), { profiles: [] }),
    'profiles:create': answering(async (request) => ({ id: await createProfile(registry, request) })),
    'profiles:import-chosen': answering(previewChosen),
    'profiles:import-pick': answering(async () => preview(await pickBackup())),
    'profiles:import-run': answering(importBackup),
    'profiles:select': answering(selectProfile),
    'partnerships:list': answering(() => ({ partnerships: getPartnerships(settings) }), { partnerships: [] }),
    'partnerships:add': answering(linkProfiles),
    'partnerships:remove': answering(unlinkProfiles),
  };
}
