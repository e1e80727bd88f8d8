/*
 * Shows a switch for the active profile and, on a change, posts the whole list of profiles, then
 * reloads the status answers from which the switch can get its new state.
 */
import type { ReactNode } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Switch } from '#lib/ui/switch.js';

type NightlySwitchProps = {
  label: string;
  hint: ReactNode;
  activeProfile: string | null;
  /** The profiles for which the import at night is on. */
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
  // The switch is disabled without an active profile, so null does not get into the list.
  const save = async (isOn: boolean) => {
    const others = profiles.filter((id) => id !== activeProfile);
    // With profiles a and b and b active, off sends [a] and on sends [a, b]; b was taken out
    // first, so it cannot be doubled.
    const change = { profiles: isOn ? [...others, activeProfile] : others };
    await attempt('This was not saved', () => sendJson('POST', savePath, change));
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
