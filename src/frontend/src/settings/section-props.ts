import type { ShowToast } from '../lib/toast.js';
import type { SettingsState } from './settings-state.js';
import type { SaveSetting } from './use-settings.js';

/** What every section of the settings screen may use. */
export type SectionProps = {
  settings: SettingsState;
  save: SaveSetting;
  notify: ShowToast;
  /** Ends with the next toast. */
  setStatus: (status: string | null) => void;
};
