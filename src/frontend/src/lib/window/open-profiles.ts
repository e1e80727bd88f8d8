import { confirm } from './confirm.js';
import { getDesktopBridge } from './desktop-bridge.js';

/**
 * Leads to the choice of profiles, which comes before all screens. `purpose` tells what to do there; a backup is looked into
 * as soon as it opens.
 */
export async function openProfiles(purpose: string, backupPath?: string): Promise<void> {
  const isWanted = await confirm({
    title: 'Go to the profile screen?',
    message: `Kestrelbay starts anew for it. All that you have here is saved.\n\n${purpose}`,
    confirmLabel: 'Open profiles',
  });
  if (isWanted) await getDesktopBridge()?.openProfiles(backupPath);
}
