import type { ReactNode } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { Switch } from '../lib/ui/switch.js';
import { reloadAnswers } from '../lib/use-answer.js';

type NightlySwitchProps = {
  label: string;
  hint: ReactNode;
  activeProfile: string | null;
  /** Those for which it is on. */
  profiles: readonly string[];
  savePath: string;
  statusPath: string;
};

/** Whether new chats are imported at night, into this profile. */
export function NightlySwitch({
  activeProfile,
  profiles,
  savePath,
  statusPath,
  ...texts
}: NightlySwitchProps) {
  const save = async (isOn: boolean) => {
    const others = profiles.filter((id) => id !== activeProfile);
    try {
      await sendJson('POST', savePath, { profiles: isOn ? [...others, activeProfile] : others });
    } catch (error) {
      showToast(errorMessage(error), 5000, 'error');
    }
    await reloadAnswers(statusPath);
  };
  return (
    <Switch
      {...texts}
      isOn={activeProfile !== null && profiles.includes(activeProfile)}
      disabled={activeProfile === null}
      onChange={save}
    />
  );
}
