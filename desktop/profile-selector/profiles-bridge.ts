import type { ShellBridge } from '../shell/desktop-shell.js';

/** All that the selector's page can reach. */
export const PROFILES_BRIDGE: ShellBridge = {
  name: 'profilesAPI',
  members: {
    list: { request: 'profiles:list' },
    create: { request: 'profiles:create' },
    select: { request: 'profiles:select' },
    importChosen: { request: 'profiles:import-chosen' },
    importPick: { request: 'profiles:import-pick' },
    importRun: { request: 'profiles:import-run' },
    getPartnerships: { request: 'partnerships:list' },
    addPartnership: { request: 'partnerships:add' },
    removePartnership: { request: 'partnerships:remove' },
  },
};
