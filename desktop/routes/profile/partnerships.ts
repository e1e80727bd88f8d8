/*
 * Lists, adds and removes the pairs of person and agent that are kept in the settings. A change is
 * checked for its action first; adding also needs both ids to be found in the profile registry,
 * and the answer then carries the list as it stands after the change. When the pairs are merely
 * listed, a caller from outside gets those of the open profile alone.
 */
import { basename } from 'node:path';
import { Router } from 'express';
import { getActiveDataRoot, getDataFolders } from '#base/paths/data-root.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { Partnership } from '../../settings/settings-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import {
  addPartnership,
  getPartnerships,
  removePairing,
  removePartnership,
} from '../../utils/system/profiles/partnerships.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

type PartnershipRoutesContext = Pick<ProfileRoutesContext, 'settingsManager' | 'KESTRELBAY_ROOT'>;

/** Which agent's profile shares its knowledge with which person's. */
export function createPartnershipRoutes({ settingsManager, KESTRELBAY_ROOT }: PartnershipRoutesContext) {
  const registry = createProfileRegistry({ profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT });
  const router = Router();

  router.get('/partnerships', (_req, res) => {
    const partnerships = getPartnerships(settingsManager);
    // The last part of the active data root serves as the open profile's id, so a root that ends
    // in `users/desk` gives 'desk'. With that one open, an outside caller is told of desk and
    // aide, but not of scout and aide.
    const openId = basename(getActiveDataRoot(KESTRELBAY_ROOT));
    // Who else uses this computer, and with whom, is none of a program's business.
    const isTold = ({ human, agent }: Partnership) => !isOutside() || human === openId || agent === openId;
    res.json({ partnerships: partnerships.filter(isTold) });
  });

  router.post('/partnerships', async (req, res) => {
    const { action, partnership } = recordOf(req.body);
    // An empty object passes here, so that missing ids get their own message in `add`.
    if (!action || !partnership) throw new Refusal(400, 'action and partnership required');
    if (action === 'add') await add(recordOf(partnership));
    else if (action === 'remove') await remove(recordOf(partnership));
    else throw new Refusal(400, `Unknown action: ${action}`);
    res.json({ success: true, partnerships: getPartnerships(settingsManager) });
  });

  async function add(partnership: JsonRecord): Promise<void> {
    const [human, agent] = [textOf(partnership.human), textOf(partnership.agent)];
    if (!human || !agent) throw new Refusal(400, 'human and agent profile IDs required');
    requireProfile('Human', human);
    requireProfile('Agent', agent);
    // The checked ids come after the spread and so replace the raw values from the body; other
    // fields, such as an `id`, go along as sent.
    await addPartnership(settingsManager, { ...partnership, human, agent }, new Date());
  }

  // An id takes precedence, and the pair counts only without one. The registry is not asked, so a
  // partnership can be removed even when one of its profiles is gone.
  function remove({ id, human, agent }: JsonRecord): Promise<void> {
    if (textOf(id)) return removePartnership(settingsManager, textOf(id));
    return removePairing(settingsManager, textOf(human), textOf(agent));
  }

  function requireProfile(side: string, id: string): void {
    if (!registry.resolveSelection(id).ok) throw new Refusal(400, `${side} profile '${id}' not found`);
  }

  return router;
}
