import { useCallback, useEffect, useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { getJson, sendJson } from '../lib/api.js';
import type { SectionProps } from './section-props.js';
import { readSettings, type SettingsState } from './settings-state.js';

export type SaveSetting = (
  change: Partial<SettingsState>,
  told: { success: string; durationMs?: number },
) => Promise<boolean>;

const SUMMARY_LEFT =
  'Conversation diagnostics are off, but an old summary could not be erased. Close programs using the logs folder and try Stop and erase again.';

/** The stored settings, and one way to change them: shown at once, and put back when the server refuses. */
export function useSettings({ notify, setStatus }: Pick<SectionProps, 'notify' | 'setStatus'>) {
  const [settings, setSettings] = useState(() => readSettings());
  const [isLoading, setIsLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);

  const show = useCallback((change: Partial<SettingsState>) => {
    setSettings((settings) => ({ ...settings, ...change }));
  }, []);

  const load = useCallback(async () => {
    try {
      const stored = readSettings(await getJson('/api/settings'));
      setSettings(stored);
      setError(null);
      if (stored.isSummaryLeft) setStatus(SUMMARY_LEFT);
    } catch (error) {
      setError(errorMessage(error));
    }
    setIsLoading(false);
  }, [setStatus]);
  useEffect(() => void load(), [load]);

  const save: SaveSetting = async (change, { success, durationMs }) => {
    const before = Object.fromEntries(
      Object.keys(change).map((field) => [field, settings[field as keyof SettingsState]]),
    );
    show(change);
    try {
      // Only what changed: the server keeps every field that is missing.
      await sendJson('POST', '/api/settings', change);
      notify(success, durationMs);
      return true;
    } catch (error) {
      show(before);
      notify(`Failed to save: ${errorMessage(error)}`, 3500);
      return false;
    }
  };

  return { settings, isLoading, error, load, show, save };
}
