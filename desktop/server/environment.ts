import { FALLBACK_CHAT_MODEL } from '../config/constants.js';
import type { SettingsValues } from '../settings/settings.js';
import type { ResolvedPaths } from '../utils/system/profiles/profile-storage.js';

const RENAMED_CHAT_MODELS = new Map([['gemini-2.5-pro-latest', 'gemini-2.5-pro']]);

/** Tells modules and the programs that this process starts where the active profile is. */
export function publishEnvironment(options: {
  settings: Partial<SettingsValues>;
  resolvedPaths: ResolvedPaths;
  profileDir: string;
}): void {
  const { settings, resolvedPaths, profileDir } = options;
  const chatModel = settings.preferredModel || settings.chatModel || FALLBACK_CHAT_MODEL;
  Object.assign(process.env, {
    // Every program that is started would inherit the user's keys, so they are read from the settings alone. Empty
    // texts also take away those that the application's own starter had set.
    OPENAI_API_KEY: '',
    ANTHROPIC_API_KEY: '',
    GOOGLE_API_KEY: '',
    CHAT_MODEL: RENAMED_CHAT_MODELS.get(chatModel) ?? chatModel,
    KESTRELBAY_PROJECTS_PATH: resolvedPaths.projectsPath,
    KESTRELBAY_MEMORY_PATH: resolvedPaths.memoryPath,
    // Its readers would take the folder that the application was started in when it is empty.
    KESTRELBAY_CODEBASE_PATH: resolvedPaths.codebasePath || profileDir,
    KESTRELBAY_USER_DATA_DIR: profileDir,
  });
}
