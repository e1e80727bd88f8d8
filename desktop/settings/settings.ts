import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { makeFolderSync } from '#base/files/make-folder.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { filterV1ToolNames } from '../config/v1-execution-policy.js';
import { createClaudeBridge } from '../utils/agents/claude-bridge/claude-bridge.js';
import type { LocalEncryption } from '../utils/system/encryption/local-encryption.js';
import { createDefaultSettings } from './default-settings.js';
import {
  openPersonalSettings,
  type PersonalSettings,
  pickPersonal,
  withoutPersonal,
} from './personal-settings.js';
import { openProviderKeys, sealProviderKeys } from './sealed-keys.js';
import { createSettingsFile } from './settings-file.js';
import { migrateStoredSettings, replaceRetiredModels } from './settings-migrations.js';
import type { SettingsValues } from './settings-values.js';

export { ENCRYPTED_API_KEY_FIELDS } from './sealed-keys.js';
export type { SettingsValues } from './settings-values.js';

type SettingsOptions = {
  /** The operating system's folder for this application's data: the settings are shared by all profiles. */
  userDataDir: string;
  dataRoot: string;
  encryption: LocalEncryption;
};

/** The user's choices and what features remember between runs. Nothing is cached: every reader sees the last save. */
export class Settings {
  private readonly dataRoot: string;
  private readonly encryption: LocalEncryption;
  private readonly file: ReturnType<typeof createSettingsFile>;
  private readonly claudeBridge: ReturnType<typeof createClaudeBridge>;
  private remembering: Promise<void> = Promise.resolve();
  private personal: PersonalSettings | null = null;

  constructor({ userDataDir, dataRoot, encryption }: SettingsOptions) {
    this.dataRoot = dataRoot;
    this.encryption = encryption;
    this.claudeBridge = createClaudeBridge({ dataRoot });
    this.file = createSettingsFile(join(userDataDir, 'settings.json'));
  }

  /** From now on, what belongs to a person is that of this profile. Where that cannot be stored, the next start tries again. */
  openProfile(profileDir: string, { isOnlyPerson }: { isOnlyPerson: boolean }): void {
    try {
      const common = this.file.read();
      this.personal = openPersonalSettings(profileDir, { common: common ?? {}, isOnlyPerson });
      // Whoever gets a profile later is somebody else.
      if (common && isOnlyPerson) this.file.writeIfChanged(withoutPersonal(common));
    } catch (error) {
      console.error(`The profile's own settings cannot be opened: ${errorMessage(error)}`);
    }
  }

  getSettingsPath(): string {
    return this.file.path;
  }

  /** The caller's own copy. Never throws: the application also runs on the defaults. */
  getSettings(): SettingsValues {
    try {
      return this.readSettings();
    } catch (error) {
      console.error(`The settings cannot be read; the defaults serve: ${errorMessage(error)}`);
      return createDefaultSettings(this.dataRoot);
    }
  }

  /**
   * Merges the changes over the stored settings, key by key: a nested object or a list is replaced whole, and a key
   * that is given as undefined goes back to its default. Returns the merged settings; throws when nothing was saved.
   */
  saveSettings(changes: Partial<SettingsValues>): SettingsValues {
    return this.changeSettings(() => changes);
  }

  /**
   * Like `saveSettings`, for changes that build on what is stored: `getSettings` answers the defaults while the file
   * cannot be read, and saving a list made from them would lose the stored one.
   */
  changeSettings(change: (stored: SettingsValues) => Partial<SettingsValues>): SettingsValues {
    try {
      const values = this.mergeChanges(change);
      createStorageFolders(values);
      this.file.write(sealProviderKeys(this.keepPersonal(values), this.encryption));
      return values;
    } catch (error) {
      console.error(`The settings were not saved: ${errorMessage(error)}`);
      throw error;
    }
  }

  /**
   * Like `changeSettings`, for what features remember while the user works: a busy disk can take half a second to save
   * a file, and nobody else would get an answer meanwhile.
   */
  async rememberSettings(change: (stored: SettingsValues) => Partial<SettingsValues>): Promise<void> {
    const earlier = this.remembering;
    this.remembering = earlier.catch(() => {}).then(() => this.changeMeanwhile(change));
    try {
      await this.remembering;
    } catch (error) {
      console.error(`The settings were not saved: ${errorMessage(error)}`);
      throw error;
    }
  }

  resetSettings(): void {
    try {
      this.file.remove();
    } catch (error) {
      console.error(`The settings were not reset: ${errorMessage(error)}`);
    }
  }

  /** Provider keys play no part: a user may work with local models only. */
  isConfigured(): boolean {
    const { configurationComplete, setupCompleted, projectsPath, memoryPath } = this.getSettings();
    return Boolean((configurationComplete || setupCompleted) && projectsPath && memoryPath);
  }

  validatePaths(): Partial<Record<'projectsPath' | 'memoryPath', PathState>> {
    const { projectsPath, memoryPath } = this.getSettings();
    return {
      ...(projectsPath && { projectsPath: describePath(projectsPath) }),
      ...(memoryPath && { memoryPath: describePath(memoryPath) }),
    };
  }

  detectClaudeCode() {
    return this.claudeBridge.detectClaudeCode();
  }

  configureMcpBridge() {
    return this.claudeBridge.configureMcpBridge();
  }

  /**
   * Throws while the file cannot be read, for callers to whom the defaults would be a wrong answer. Among them is who
   * changes a part of a list or nested object and saves it: made from the defaults, it would lose the stored one.
   */
  readSettings(): SettingsValues {
    const defaults = createDefaultSettings(this.dataRoot);
    const content = this.file.read();
    if (!content) return { ...defaults, ...this.addPersonal({}) };

    if (migrateStoredSettings(content, defaults)) this.persistMigration({ ...defaults, ...content });
    openProviderKeys(content, this.encryption);
    // The files are this class's own: each stored key keeps the type with which it was saved.
    const values = { ...defaults, ...this.addPersonal(content) } as SettingsValues;
    values.localModelTools = filterV1ToolNames(values.localModelTools);
    replaceRetiredModels(values);
    return values;
  }

  private mergeChanges(change: (stored: SettingsValues) => Partial<SettingsValues>): SettingsValues {
    const stored = this.readSettings();
    const changes = change(stored);
    const values: SettingsValues = { ...stored, ...changes };
    if (changes.localModelTools) values.localModelTools = filterV1ToolNames(changes.localModelTools);
    return values;
  }

  private async changeMeanwhile(change: (stored: SettingsValues) => Partial<SettingsValues>): Promise<void> {
    let isSaved = false;
    // Whoever saved in the meantime is not written over.
    while (!isSaved) {
      const values = this.keepPersonal(this.mergeChanges(change));
      isSaved = await this.file.replace(sealProviderKeys(values, this.encryption));
    }
  }

  private addPersonal(common: JsonRecord): JsonRecord {
    return this.personal ? { ...withoutPersonal(common), ...this.personal.read() } : common;
  }

  /** Puts what is personal into its own place, and gives the rest. What was in common once waits for the other profiles. */
  private keepPersonal(values: SettingsValues): SettingsValues {
    if (!this.personal) return values;
    this.personal.save(values);
    return { ...pickPersonal(this.file.read() ?? {}), ...withoutPersonal(values) } as SettingsValues;
  }

  private persistMigration(migrated: object): void {
    try {
      this.file.writeIfChanged(migrated);
    } catch (error) {
      console.warn(`Migrated settings were not written: ${errorMessage(error)}`);
    }
  }
}

type PathState = { path: string; exists: boolean; writable: true };

function describePath(path: string): PathState {
  return { path, exists: existsSync(path), writable: true };
}

function createStorageFolders({ projectsPath, memoryPath }: SettingsValues): void {
  for (const path of [projectsPath, memoryPath]) {
    try {
      // A relative one would lie wherever the process was started.
      if (path && isAbsolute(path)) makeFolderSync(path);
    } catch (error) {
      console.warn(`A storage folder was not created: ${errorMessage(error)}`);
    }
  }
}
