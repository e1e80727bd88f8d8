/*
 * Holds the settings in a closure variable, so a change lasts only as long as the returned object,
 * and each read gives what the latest change left.
 */
import { createDefaultSettings } from './default-settings.js';
import type { SettingsValues } from './settings-values.js';

/** Settings for tests, without a file. */
export function createTestSettings(dataRoot: string, first: Partial<SettingsValues> = {}) {
  let settings: SettingsValues = { ...createDefaultSettings(dataRoot), ...first };
  const getSettings = () => settings;

  async function changeSettings(
    change: (stored: SettingsValues) => Partial<SettingsValues>,
  ): Promise<SettingsValues> {
    // The merge is shallow: a nested object in the change replaces the stored one whole.
    settings = { ...settings, ...change(settings) };
    return settings;
  }

  return {
    getSettings,
    readSettings: getSettings,
    changeSettings,
    saveSettings: (changes: Partial<SettingsValues>) => changeSettings(() => changes),
  };
}
