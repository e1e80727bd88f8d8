import { existsSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { createSharedRun } from '#base/processes/shared-run.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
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
import { ENCRYPTED_API_KEY_FIELDS, openProviderKeys, sealProviderKeys } from './sealed-keys.js';
import { migrateStoredSettings, replaceRetiredModels } from './settings-migrations.js';
import type { SettingsValues } from './settings-values.js';

export { ENCRYPTED_API_KEY_FIELDS } from './sealed-keys.js';
export type { SettingsValues } from './settings-values.js';

type SettingsOptions = {
  /** The operating system's folder for this application's data: the settings are shared by all profiles. */
  userDataDir: string;
  dataRoot: string;
  encryption: SettingsEncryption;
};

type SettingsEncryption = LocalEncryption & {
  /** Waits for the user, who may have to type a password first. */
  unlockLocalKey(): Promise<void>;
};

/** The user's choices and what features remember between runs. Nothing is cached: every reader sees the last save. */
export class Settings {
  private readonly dataRoot: string;
  private readonly encryption: SettingsEncryption;
  /** As the settings lie on disk, with the provider keys sealed. */
  private readonly file: ReturnType<typeof createSettingsFile>;
  private readonly claudeBridge: ReturnType<typeof createClaudeBridge>;
  private personal: PersonalSettings | null = null;

  constructor({ userDataDir, dataRoot, encryption }: SettingsOptions) {
    this.dataRoot = dataRoot;
    this.encryption = encryption;
    this.claudeBridge = createClaudeBridge({ dataRoot });
    this.file = createSettingsFile(join(userDataDir, 'settings.json'));
  }

  /** From now on, what belongs to a person is that of this profile. Where that cannot be stored, the next start tries again. */
  async openProfile(profileDir: string, { isOnlyPerson }: { isOnlyPerson: boolean }): Promise<void> {
    try {
      await this.file.update(async (common) => {
        this.personal = await openPersonalSettings(profileDir, { common: common ?? {}, isOnlyPerson });
        // Whoever gets a profile later is somebody else.
        const isLeft = common && isOnlyPerson && Object.keys(pickPersonal(common)).length > 0;
        return isLeft ? withoutPersonal(common) : null;
      });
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
   * that is given as undefined goes back to its default. Answers the merged settings; rejects when nothing was saved.
   */
  async saveSettings(changes: Partial<SettingsValues>): Promise<SettingsValues> {
    // Here, so that no other save waits for it.
    if (ENCRYPTED_API_KEY_FIELDS.some((field) => changes[field])) await this.encryption.unlockLocalKey();
    return this.changeSettings(() => changes);
  }

  /** Like `saveSettings`, for changes that build on what is stored: nobody else saves in between. */
  async changeSettings(change: (stored: SettingsValues) => Partial<SettingsValues>): Promise<SettingsValues> {
    let values!: SettingsValues;
    try {
      await this.file.update(async (content) => {
        const stored = this.complete(content);
        const changes = change(stored);
        values = { ...stored, ...changes };
        if (changes.localModelTools) values.localModelTools = filterV1ToolNames(changes.localModelTools);
        const sealed = sealProviderKeys(values, this.encryption);
        await createStorageFolders(values);
        if (!this.personal) return sealed;
        await this.personal.save(values);
        // What was in common once waits for the other profiles.
        return { ...pickPersonal(content ?? {}), ...withoutPersonal(sealed) };
      });
      return values;
    } catch (error) {
      console.error(`The settings were not saved: ${errorMessage(error)}`);
      throw error;
    }
  }

  async resetSettings(): Promise<void> {
    try {
      await this.file.remove();
    } catch (error) {
      console.error(`The settings were not reset: ${errorMessage(error)}`);
    }
  }

  /** By itself, as the start reads it before the keys can be opened. */
  isLanBindEnabled(): boolean {
    try {
      return this.file.readNow()?.lanBindEnabled === true;
    } catch {
      return false;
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
    const content = this.file.readNow();
    if (content && migrateStoredSettings({ ...content }, this.defaults())) void this.persistMigration();
    return this.complete(content);
  }

  private defaults() {
    return createDefaultSettings(this.dataRoot);
  }

  /** What is stored, in today's form, with every default and open keys. */
  private complete(stored: JsonRecord | null): SettingsValues {
    const defaults = this.defaults();
    const content = { ...stored };
    migrateStoredSettings(content, defaults);
    openProviderKeys(content, this.encryption);
    const personal = this.personal && { ...withoutPersonal(content), ...this.personal.read() };
    // The files are this class's own: each stored key keeps the type with which it was saved.
    const values = { ...defaults, ...(personal ?? content) } as SettingsValues;
    values.localModelTools = filterV1ToolNames(values.localModelTools);
    replaceRetiredModels(values);
    return values;
  }

  /** The many readers of a start ask for it together. */
  private readonly persistMigration = createSharedRun(async () => {
    try {
      await this.file.update((content) => {
        const defaults = this.defaults();
        const stored = JSON.stringify(content);
        if (!content || !migrateStoredSettings(content, defaults)) return null;
        const migrated = { ...defaults, ...content };
        // A model that was stored empty stays so, and each read would write the file anew.
        return JSON.stringify(migrated) === stored ? null : migrated;
      });
    } catch (error) {
      console.warn(`Migrated settings were not written: ${errorMessage(error)}`);
    }
  });
}

type PathState = { path: string; exists: boolean; writable: true };

function describePath(path: string): PathState {
  return { path, exists: existsSync(path), writable: true };
}

async function createStorageFolders({ projectsPath, memoryPath }: SettingsValues): Promise<void> {
  for (const path of [projectsPath, memoryPath]) {
    try {
      // A relative one would lie wherever the process was started.
      if (path && isAbsolute(path)) await makeFolder(path);
    } catch (error) {
      console.warn(`A storage folder was not created: ${errorMessage(error)}`);
    }
  }
}

function createSettingsFile(path: string) {
  return createJsonFile<JsonRecord | null>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not settings');
      return value;
    },
    empty: () => null,
    mode: 0o600,
  });
}
